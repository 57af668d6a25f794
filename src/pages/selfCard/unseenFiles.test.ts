/*
 * Checks that a save or a send includes a file which the service received after the page had
 * loaded. Each case loads the page with one file, lets the backend list a second one, taps the
 * button and reads the file ids from the request. In the second case /files fails, so the new file
 * can only come from the answer for the whole card.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mount } from '@/qv-base/testing/mount'
import SelfCardEdit from '../selfCardEdit/selfCardEdit.page.vue'
import SelfCardSendSelect from '../selfCardSendSelect/selfCardSendSelect.page.vue'

const known = { id: 5, bizType: 2, fileId: 51, fileName: '户型.pdf' }
const unseen = { id: 6, bizType: 3, fileId: 52, fileName: '价格表.pdf' }
const card = {
  cardId: 1,
  name: '许诺',
  mobile: '13800000001',
  employmentProjectName: '云栖雅苑',
  positionName: '置业顾问',
  personalIntroContext: '你好',
  projectIntroItems: [{ id: 3, title: '区位', content: '临湖' }],
  projectMaterialFiles: [known],
  cardFiles: [known],
}
const groups = (files: object[]) => [{ sourceCode: 'knowledge-base', files }]

/**
 * Only the materials change; `cardFiles` stays at the known file.
 */
const lists = (files: object[]) => ({ projectMaterialFiles: files, cardFiles: [known] })

it.each([
  ['保存', '0', SelfCardEdit, 'POST /card/api/cards', 'projectMaterialFiles'],
  ['保存', '500', SelfCardEdit, 'POST /card/api/cards', 'projectMaterialFiles'],
  ['发送到微信', '0', SelfCardSendSelect, 'POST /card/api/cards/1/send-files', 'files'],
])(
  '"%s" keeps a file that came while the page was open (/files: %s)',
  async (button, code, page, save, list) => {
    // The answers read this variable at each request, so assigning it later changes what the
    // service lists.
    let files: object[] = [known]
    const backend = useBackend({
      'GET /card/api/cards/1': () => ({ data: { ...card, ...lists(files) } }),
      'GET /card/api/cards/1/files': () => ({ code, data: lists(files) }),
      'GET /card/api/cards/1/send-config': () => ({
        data: { showProjectMaterial: false, showAiAssistant: false, estateFileGroups: groups(files) },
      }),
    })
    onTestFinished(backend.end)
    const { root, tap } = mount(page, {}, '/card?cardId=1')
    await vi.waitFor(() => expect(root.textContent).toContain(button))
    files = [known, unseen]
    await tap(button)
    // Until the request is sent, `request` is undefined and reading its data throws, which makes
    // `vi.waitFor` try again.
    const sent = await vi.waitFor(() => {
      const request = backend.requests.find(({ method, path }) => `${method} ${path}` === save)
      return request!.data[list] as { fileId: number }[]
    })
    expect(sent.map(({ fileId }) => fileId)).toEqual([51, 52])
  },
)
