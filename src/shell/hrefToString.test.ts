import { expect, test } from 'vitest'
import { hrefToString } from './hrefToString'

test.each([
  ['a path', '/activities', '/activities'],
  ['an id with a blank', { pathname: '/chat/[id]', params: { id: 'a b' } }, '/chat/a%20b'],
  ['a missing id', { pathname: '/chat/[id]' }, '/chat/'],
  ['nothing', null, '/'],
])('hrefToString: %s', (_, route, path) => {
  expect(hrefToString(route as never)).toBe(path)
})
