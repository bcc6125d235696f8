import { existsSync } from 'node:fs'
import { readdir } from 'node:fs/promises'
import type { AddressInfo } from 'node:net'
import { join, relative, sep } from 'node:path'
import fastifyStatic from '@fastify/static'
import fastify from 'fastify'
import { createClock } from './core/clock.ts'
import { createCodes } from './core/codes.ts'
import { firstSettings, openDoor, type Seed, seedPeople } from './core/door.ts'
import { createFaults } from './core/faults.ts'
import { API, createHttp } from './core/http.ts'
import { createPeople } from './core/people.ts'
import { sample, WHO } from './core/sample.ts'
import { createSockets } from './core/sockets.ts'
import { accountCalls } from './topics/account.ts'
import { activities } from './topics/activities.ts'
import { appCalls } from './topics/app.ts'
import { changes } from './topics/changes.ts'
import { chatMediaCalls } from './topics/chatMedia.ts'
import { chats } from './topics/chats.ts'
import { contactCalls } from './topics/contacts.ts'
import { friendCodeCalls } from './topics/friendCodes.ts'
import { friends } from './topics/friends.ts'
import { groups } from './topics/groups.ts'
import { handshakeCalls } from './topics/handshakes.ts'
import { hostOffers } from './topics/hostOffers.ts'
import { joining } from './topics/joining.ts'
import { legalCalls } from './topics/legal.ts'
import { liveMeetups } from './topics/liveMeetups.ts'
import { myActivitiesCall } from './topics/myActivities.ts'
import { nearbyCalls } from './topics/nearby.ts'
import { nearbyPeopleCalls } from './topics/nearbyPeople.ts'
import { nominationCalls } from './topics/nominations.ts'
import { webPages } from './topics/pages.ts'
import { places } from './topics/places.ts'
import { preferences } from './topics/preferences.ts'
import { profileCalls } from './topics/profile.ts'
import { ratingCalls } from './topics/rating.ts'
import { routes } from './topics/routes.ts'
import { secondFactor } from './topics/secondFactor.ts'
import { sharingCalls } from './topics/sharing.ts'
import { signInCalls } from './topics/signIn.ts'
import { stepUp } from './topics/stepUp.ts'
import { supportCalls } from './topics/support.ts'
import { watchers } from './topics/watchers.ts'
import { wishes } from './topics/wishes.ts'
import type { World } from './world'

export interface ServerOptions {
  /** 0: any free one. */
  port: number
  host?: string
  /** A folder with the built browser app, handed out on the same port. */
  webRoot?: string
  /** Prints the sample people, and each code that an e-mail would carry. */
  talk?: boolean
}

export interface RunningServer {
  url: string
  close(): Promise<void>
}

export async function startServer(options: ServerOptions): Promise<RunningServer> {
  if (process.env.NODE_ENV === 'production') {
    throw new Error('This server lets anybody in as anybody. It does not start in production.')
  }
  const { port, host = '127.0.0.1', webRoot, talk = false } = options
  const app = fastify({ forceCloseConnections: true, routerOptions: { maxParamLength: 500 } })

  const forgets: (() => void)[] = []
  const loads: Parameters<World['onSeed']>[0][] = []
  const base: Pick<World, 'url' | 'keep' | 'onReset' | 'onSeed' | 'seed' | 'reset' | 'settings' | 'clock'> = {
    url: '',
    settings: firstSettings(),
    clock: createClock(),
    keep(table) {
      forgets.push(() => {
        if (Array.isArray(table)) table.length = 0
        else table.clear()
      })
      return table
    },
    onReset: forget => void forgets.push(forget),
    onSeed: load => void loads.push(load),
    seed(seed: Seed) {
      const ids = {}
      for (const load of loads) load(seed, ids)
      return ids
    },
    reset(seed: Seed) {
      for (const forget of forgets) forget()
      base.clock.reset()
      Object.assign(base.settings, firstSettings())
      return base.seed(seed)
    },
  }
  const world = base as World
  world.people = createPeople(world)
  world.codes = createCodes(world, talk)
  world.faults = createFaults(world)
  world.http = createHttp(world, app)
  world.sockets = createSockets(world, app)
  world.onSeed((seed, ids) => seedPeople(world, seed, ids))

  openDoor(world, app)
  world.stepUp = stepUp(world)
  world.secondFactor = secondFactor(world)
  world.preferences = preferences(world)
  world.friends = friends(world)
  world.groups = groups(world)
  world.places = places(world)
  world.watchers = watchers(world)
  world.activities = activities(world)
  world.joining = joining(world)
  world.liveMeetups = liveMeetups(world)
  world.routes = routes(world)
  world.hostOffers = hostOffers(world)
  world.changes = changes(world)
  world.wishes = wishes(world)
  world.chats = chats(world)
  chatMediaCalls(world)
  nearbyCalls(world)
  sharingCalls(world)
  myActivitiesCall(world)
  nominationCalls(world)
  ratingCalls(world)
  appCalls(world)
  signInCalls(world)
  accountCalls(world)
  legalCalls(world)
  profileCalls(world)
  contactCalls(world)
  friendCodeCalls(world)
  nearbyPeopleCalls(world)
  handshakeCalls(world)
  supportCalls(world)
  webPages(world)

  const files = new Set<string>()
  if (webRoot) {
    if (!existsSync(join(webRoot, 'index.html'))) throw new Error(`No built app in ${webRoot}`)
    for (const entry of await readdir(webRoot, { recursive: true, withFileTypes: true })) {
      const path = relative(webRoot, join(entry.parentPath, entry.name))
      if (entry.isFile()) files.add(`/${path.replaceAll(sep, '/')}`)
    }
    await app.register(fastifyStatic, { root: webRoot, serve: false })
    world.http.serveApp((_, reply) => reply.sendFile('index.html'))
  } else {
    // a browser that has it from elsewhere says from where, with each of its calls
    app.addHook('onRequest', async ({ headers: { origin } }) => {
      if (!origin?.startsWith('http')) return
      world.http.serveApp((request, reply) => reply.redirect(origin + request.url))
    })
  }
  app.setNotFoundHandler((request, reply) => {
    const path = request.url.split('?')[0]!
    const isOurs = path.startsWith(`${API}/`) || path.startsWith('/__dev/')
    if (!webRoot || isOurs || request.method !== 'GET') return world.http.unknown(request, reply)
    const file = decodeURIComponent(path)
    return reply.sendFile(files.has(file) ? file : 'index.html')
  })

  world.seed(sample)
  await app.listen({ port, host })
  world.url = `http://${host === '0.0.0.0' ? '127.0.0.1' : host}:${(app.server.address() as AddressInfo).port}`

  if (talk) {
    console.log(`The local server: ${world.url}. Sign in with one of these addresses; the code appears here.`)
    for (const [key, who] of Object.entries(WHO)) console.log(`  ${`${key}@dev.test`.padEnd(20)} ${who}`)
    console.log('All tabs share one of them: open a private window to be a second one at the same time.')
  }
  return {
    url: world.url,
    async close() {
      const ended = world.sockets.end()
      app.server.closeAllConnections() // a browser keeps some ready that it has not used yet, and each would be waited for
      await ended
      await app.close()
      world.clock.reset()
    },
  }
}
