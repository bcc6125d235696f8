import type { Permission } from '../platform/once'
import { storage } from '../platform/storage'
import { parseJson } from '../services/parseJson'
import { onSignOut } from '../services/resets'
import { createStore } from '../services/store'

/**
 * Questions that the app explains before the system asks them. A system takes a refusal for good, so whoever
 * says "Not now" here can still be asked later.
 */
export type PrimerKind = 'location' | 'notifications'
export type PrimerDecision = 'granted' | 'blocked' | 'snoozed' | 'ask'

const STORAGE_KEY = 'mevra.permissionPrimer'

export const PRIMER_SNOOZE_MS: Record<PrimerKind, number> = {
  location: 24 * 60 * 60 * 1000,
  notifications: Number.MAX_SAFE_INTEGER, // for good
}

interface Question {
  kind: PrimerKind
  askers: ((yes: boolean) => void)[]
}

const questions: Question[] = []
const open = createStore<PrimerKind | null>(null)
let hosts = 0
let snoozes: Promise<Record<string, unknown>> | null = null

/** The question that the user is to answer now: nothing opens above it by itself. */
export const usePrimer = open.use

export function primerDecision(status: {
  granted: boolean
  canAskAgain: boolean
  snoozedUntil: number | null
  now: number
}): PrimerDecision {
  if (status.granted) return 'granted'
  if (!status.canAskAgain) return 'blocked'
  return status.snoozedUntil === null || status.now >= status.snoozedUntil ? 'ask' : 'snoozed'
}

function loadSnoozes(): Promise<Record<string, unknown>> {
  snoozes ??= storage.get(STORAGE_KEY).then(
    text => Object(parseJson(text)),
    () => ({}),
  )
  return snoozes
}

export async function snoozedUntil(kind: PrimerKind): Promise<number | null> {
  const until = (await loadSnoozes())[kind]
  return typeof until === 'number' ? until : null
}

async function snooze(kind: PrimerKind, now: number): Promise<void> {
  const until = Math.min(now + PRIMER_SNOOZE_MS[kind], Number.MAX_SAFE_INTEGER)
  snoozes = loadSnoozes().then(known => ({ ...known, [kind]: until }))
  await storage.set(STORAGE_KEY, JSON.stringify(await snoozes))
}

function showNext(): void {
  open.set(questions[0]?.kind ?? null)
}

/** True for "Allow", also when nobody is there to explain. */
export function askWithPrimer(kind: PrimerKind): Promise<boolean> {
  if (hosts === 0) return Promise.resolve(true)
  return new Promise(resolve => {
    const waiting = questions.find(question => question.kind === kind)
    if (waiting) {
      waiting.askers.push(resolve)
      return
    }
    questions.push({ kind, askers: [resolve] })
    showNext()
  })
}

export async function shouldRequestAfterPrimer(
  kind: PrimerKind,
  { granted, canAskAgain }: Permission,
  now = Date.now(),
): Promise<boolean> {
  const decision = primerDecision({ granted, canAskAgain, snoozedUntil: await snoozedUntil(kind), now })
  return decision === 'ask' && askWithPrimer(kind)
}

export function subscribePrimer(tell: (kind: PrimerKind | null) => void): () => void {
  hosts += 1
  const stop = open.subscribe(() => tell(open.get()))
  tell(open.get())
  return () => {
    hosts -= 1
    stop()
  }
}

export function answerPrimer(yes: boolean): void {
  const question = questions.shift()
  if (!question) return
  const { kind, askers } = question
  if (!yes || kind === 'notifications') snooze(kind, Date.now()).catch(() => undefined)
  for (const answer of askers) answer(yes)
  showNext()
}

/** Whoever asked has left with the account. Nobody has said no, so nothing is snoozed. */
onSignOut(() => {
  for (const { askers } of questions.splice(0)) for (const answer of askers) answer(false)
  showNext()
})
