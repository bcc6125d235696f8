import type { Page } from '@playwright/test'
import type { Client } from '../devserver/testServer.ts'

export interface Situation {
  /** An empty one instead of ours, or ours in the phone's engine instead of a browser. */
  app?: 'empty' | 'engine'
  /** What the server has when the app opens; it begins with its sample. */
  prepare?(server: Client): Promise<unknown>
  /** Who is signed in; else nobody. */
  user?: string
  path?: string
  /** What is done on that page first. */
  ready?(page: Page, server: Client): Promise<unknown>
  /** The time counts from this press, or this key, on; without one, from the start of the app. */
  press?(page: Page): Promise<unknown>
  /** The time ends when this text is drawn. */
  until: string
}

/** A part of the app's script by itself: in the phone's engine where one is named, else in the slowed browser. */
export interface Piece {
  /** A file of `pieces/`. It makes ready what is `given`, and gives back what is timed. */
  piece: string
  given: unknown
}

/** Two situations, of which the second is the measure of the first. */
export interface Scenario {
  title: string
  situations: { [name: string]: Situation | Piece }
}
