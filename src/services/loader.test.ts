import { expect, test } from 'vitest'
import { createLoader } from './loader'

/** A server whose answers come when the test says so. */
function slowServer() {
  const waiting: ((answer: string) => void)[] = []
  const taken: string[] = []
  const loader = createLoader(async isCurrent => {
    const answer = await new Promise<string>(resolve => waiting.push(resolve))
    if (answer === 'error') throw new Error(answer)
    if (isCurrent()) taken.push(answer)
  })
  const answer = async (text: string) => {
    await new Promise(done => setTimeout(done))
    waiting.shift()!(text)
    await new Promise(done => setTimeout(done))
  }
  return { loader, taken, answer, asked: () => waiting.length }
}

test('all who ask at once share one answer', async () => {
  const { loader, taken, answer, asked } = slowServer()
  const all = Promise.all([loader.load(), loader.load()])
  await answer('first')
  await all
  expect([taken, asked()]).toEqual([['first'], 0])
})

test.each([
  ['somebody asks again', 'load', 'old'],
  ['something is learnt otherwise', 'outdate', 'old'],
  ['an old question fails', 'outdate', 'error'],
] as const)('asks once more when %s', async (_, change, first) => {
  const { loader, taken, answer } = slowServer()
  const all = loader.load()
  await new Promise(done => setTimeout(done))
  void loader[change]()
  await answer(first)
  await answer('new')
  await all
  expect(taken).toEqual(['new'])
})

test('a dropped answer is written by nobody, and the next user asks for their own', async () => {
  const { loader, taken, answer } = slowServer()
  void loader.load()
  await new Promise(done => setTimeout(done))
  loader.drop()
  const next = loader.load()
  await answer('the last user’s')
  await answer('the next one’s')
  await next
  expect(taken).toEqual(['the next one’s'])
})

test('a failure reaches whoever asked, and the next question is a new one', async () => {
  const { loader, taken, answer } = slowServer()
  const failing = expect(loader.load()).rejects.toThrow('error')
  await answer('error')
  await failing
  const next = loader.load()
  await answer('fine')
  await next
  expect(taken).toEqual(['fine'])
})
