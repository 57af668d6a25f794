/*
 * Checks the sorting of chosen files by kind and size, including the exact limits.
 */
import { expect, it } from 'vitest'
import { sortOut, type MediaKind } from './media'

const limit = 10485760
// A given type outweighs the ending, so a photo.png of type application/pdf is refused; without a
// type the ending decides, in either case of letters. A file of exactly the limit passes and one
// byte more does not.
it.each<[MediaKind, string, string, number, string | undefined]>([
  ['image', 'photo.PNG', '', 5, undefined],
  ['image', 'photo', 'image/heic', limit, undefined],
  ['image', 'photo.png', 'application/pdf', 5, '请选择正确的图片格式（jpg、png、gif等）'],
  ['image', 'photo.png', 'image/png', limit + 1, '上传的图片大小不超过10M'],
  ['video', 'film.MOV', '', 188743680, undefined],
  ['video', 'film.mov', '', 188743681, '上传的视频大小不超过180M'],
  ['video', 'film.txt', '', 5, '请选择正确的视频格式（mp4、avi、mov等）'],
])('%s %s %s of %d bytes: %s', (kind, name, type, size, problem) => {
  const { accepted, problems } = sortOut(kind, [{ path: '_temp/x', name, type, size }])
  expect(problems).toEqual(problem ? [problem] : [])
  expect(accepted).toHaveLength(problem ? 0 : 1)
})

it('keeps the good ones of a mixed choice and reports both problems', () => {
  const file = (name: string, size = 1) => ({ path: '', name, type: '', size })
  // One file has a wrong ending, one is a byte too large and one is fine.
  const { accepted, problems } = sortOut('image', [file('a.pdf'), file('b.png', limit + 1), file('c.png')])
  expect(accepted.map(({ name }) => name)).toEqual(['c.png'])
  expect(problems).toHaveLength(2)
})
