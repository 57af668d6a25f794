/*
 * Mounts the export sheet with drawing, saving and opening of files replaced, then checks the
 * failure without a record and whether a finished document may still open. Drawing is held back by
 * hand, so the user can leave in the middle of printing.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { openFile } from '@/platform/files'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import { elementToPdf } from '@/utils/capture'
import ExportCustomer from './ExportCustomer.vue'

vi.mock('@/utils/capture')
vi.mock('@/utils/FileUtils', async original => ({
  ...(await original<object>()),
  saveBase64File: async () => '/sheet.pdf',
}))
vi.mock('@/platform/files', async original => ({ ...(await original<object>()), openFile: vi.fn() }))

let backend: ReturnType<typeof useBackend>
let sheet: InstanceType<typeof ExportCustomer>
let leave: () => void
beforeEach(() => {
  // `openFile` is one mock for the whole module; without clearing, calls from an earlier case
  // would count here.
  vi.clearAllMocks()
  backend = useBackend()
  ;({ view: sheet, unmount: leave } = mount(ExportCustomer, { vorId: '7' }))
})
afterEach(() => backend.end())

it('calls a customer without a record a failure, not an empty sheet', async () => {
  await expect.poll(() => sheet.failure).toBe('客户信息加载失败')
})

it.each([
  ['opens', false, 1],
  ['does not open over the next page', true, 0],
])('a finished document %s', async (_, hasLeft, opened) => {
  let draw = () => {}
  // The promise is built at once, so `draw` already holds its resolver before printing starts.
  vi.mocked(elementToPdf).mockReturnValue(new Promise(done => (draw = () => done('' as never))))
  // Not awaited yet, since it cannot finish before `draw` is called.
  const printing = sheet.onPrint()
  if (hasLeft) leave()
  draw()
  await printing
  expect(openFile).toHaveBeenCalledTimes(opened)
})
