import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mountSetup } from '@/qv-base/testing/mount'
import { useTemplateCentre } from '../useTemplateCentre'
import { useCheckEnding } from './useCheckEnding'
import { useEffectCheck } from './useEffectCheck'
import { useValidateRun } from './useValidateRun'

const api = '/template-center/api/template'
const stored = { templateName: '预算', content: '', llm: '总结客户的预算' }

/** A new template that has yet to be checked or published. */
function openCheck() {
  const { result, unmount } = mountSetup(() => {
    const run = useValidateRun()
    const check = useEffectCheck(run)
    return { check, ...useCheckEnding(check, run) }
  })
  result.check.cachedDraft = {
    savePayload: { templateId: '', ...stored, level2Type: 'customer-summary' } as never,
    publishMeta: { isEdit: false, isCustom: true },
  }
  return { ...result, unmount }
}

it.each([
  ['is not sent again when it is listed', {}, 1],
  ['is sent again when the listed one is for another scene', { sceneCode: 'follow-summary' }, 2],
  [
    'is sent again when the listed one reads other data',
    { dataSourceList: [{ sourceCode: 'portrait', sourceName: '画像' }] },
    2,
  ],
  ['is sent again when the listed one is a draft', { draftStatus: 3 }, 2],
])('a new template whose publication got no answer %s', async (_, listed, times) => {
  const backend = useBackend({ [`POST ${api}/custom/publish`]: new Error('lost') })
  onTestFinished(backend.end)
  expect(await openCheck().publishTemplate()).toBe(false)

  const detail = { ...stored, sceneCode: 'customer-summary', draftStatus: 0, ...listed }
  const customTemplateList = [
    { id: '7', templateName: '疑虑' },
    { id: '8', templateName: '预算', draftStatus: detail.draftStatus },
  ]
  backend.answers[`GET ${api}/list`] = { data: { customTemplateList } }
  backend.answers[`GET ${api}/custom/detail`] = { data: detail }
  delete backend.answers[`POST ${api}/custom/publish`]
  // The user may have been back in the editor.
  void openCheck().publishTemplate()
  await vi.waitFor(() => expect(backend.toasts.at(-1)).toBe('发布成功'))
  expect(backend.requests.filter(({ path }) => path.endsWith('/publish'))).toHaveLength(times)
})

const task = `${api}/effect/validate/task`

/** A new template whose first check gets no answer. */
async function loseCheck() {
  const backend = useBackend({ [`POST ${task}/create`]: new Error('lost') })
  onTestFinished(backend.end)
  const first = openCheck()
  first.check.selectedVerifyUser = { id: '101' } as never
  await first.check.startValidate()
  const sent = (path: string) => backend.requests.filter(request => request.path.endsWith(path))
  return { ...first, backend, sent }
}

it.each(['on the same page', 'after going back to the editor'])(
  'publishes the template that a check without an answer has created, not a second one, %s',
  async where => {
    const { backend, sent, ...first } = await loseCheck()
    const published = {
      id: '7',
      templateName: '预算',
      draftStatus: 3,
      lastPublishTime: '2026-05-02 08:05:00',
    }
    const created = { id: '8', templateName: '预算', draftStatus: 2 }
    backend.answers[`GET ${api}/list`] = { data: { customTemplateList: [published, created] } }
    backend.answers[`GET ${api}/custom/detail`] = {
      data: { draftStatus: 2, latestDraftDetail: { historyId: '9' } },
    }
    const draft = { ...stored, llm: `${stored.llm}\n\n[[tq:3:5|手册]]`, sceneCode: 'customer-summary' }
    backend.answers[`GET ${api}/draft/detail`] = { data: draft }
    const { check, publishTemplate } = where === 'on the same page' ? first : openCheck()
    await check.startValidate()
    expect(backend.toasts.at(-1)).toBe('当前模板正在验证中，请稍后重试')
    void publishTemplate()
    await vi.waitFor(() => expect(backend.toasts.at(-1)).toBe('发布成功'))
    expect([sent('/create').length, sent('/publish').map(({ data }) => data.templateId)]).toEqual([1, ['8']])
  },
)

it('checks a new template again although the list is refused after a check without an answer', async () => {
  const { backend, sent, check } = await loseCheck()
  backend.answers[`GET ${api}/list`] = { code: '403', msg: '无权限' }
  await check.startValidate()
  expect(sent('/create')).toHaveLength(2)
})

it('lists a template whose page was left before it was published', async () => {
  const customTemplateList: object[] = []
  let answer = () => {}
  const backend = useBackend({
    [`GET ${api}/list`]: () => ({ data: { customTemplateList: [...customTemplateList] } }),
    [`POST ${api}/custom/publish`]: () => new Promise(done => (answer = () => done({}))),
  })
  onTestFinished(backend.end)
  const { result: centre } = mountSetup(useTemplateCentre)
  await centre.fetchTemplates()
  const { publishTemplate, unmount } = openCheck()
  void publishTemplate()
  await vi.waitFor(() => expect(backend.paths()).toContain(`POST ${api}/custom/publish`))
  unmount()
  customTemplateList.push({ id: '8', templateName: '预算' })
  answer()
  await vi.waitFor(() => expect(centre.lists.data?.customTemplateList).toMatchObject([{ id: '8' }]))
})
