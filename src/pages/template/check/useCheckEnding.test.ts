/*
 * Runs the check page's composables without its view and follows a publication or a check to its
 * end. The cases are a lost answer, a page left while its request is open, and an editor that must
 * stay. Most backends here keep a little state that changes when a request arrives, so what the
 * template list or the editor reads afterwards shows whether the page passed the news on.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { inject } from 'vue'
import { makeChannel, type Channel } from '@/platform/pages/channel'
import { pageKey } from '@/platform/pages/hooks'
import { makePage, stack } from '@/platform/pages/stack'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mountSetup } from '@/qv-base/testing/mount'
import { useTemplateActions } from '../editor/useTemplateActions'
import { useTemplateEditor } from '../editor/useTemplateEditor'
import { useTemplateCentre } from '../useTemplateCentre'
import { useCheckEnding } from './useCheckEnding'
import { useEffectCheck } from './useEffectCheck'
import { useValidateRun } from './useValidateRun'

const api = '/template-center/api/template'
const stored = { templateName: '预算', content: '', llm: '总结客户的预算' }

/** A new template that has yet to be checked or published. */
function openCheck(opener?: Channel) {
  // Each call mounts a page of its own with a draft that has no template id. Tests that need
  // another kind of draft change `cachedDraft` afterwards.
  const { page, result, unmount } = mountSetup(() => {
    // Must come before `useCheckEnding`, which takes the opener from the page once, during setup.
    inject(pageKey)!.opener = opener
    const run = useValidateRun()
    const check = useEffectCheck(run)
    return { check, ...useCheckEnding(check, run) }
  })
  result.check.cachedDraft = {
    savePayload: { templateId: '', ...stored, level2Type: 'customer-summary' } as never,
    publishMeta: { isEdit: false, isCustom: true },
  }
  return { ...result, page, unmount }
}

/**
 * Both templates have the same name on purpose: a match by name alone could pick the older one and
 * overwrite it.
 */
const older = { id: '7', templateName: '预算' }
const created = { id: '8', templateName: '预算' }
// The last column lists the template ids of the two requests. If the first one was stored, the
// second must update 8; if it never arrived, the second must create again, without an id.
it.each([
  ['publication', 'was stored', [older, created], [undefined, '8']],
  ['publication', 'never arrived', [older], [undefined, undefined]],
  ['check', 'was stored', [older, created], [undefined, '8']],
  ['check', 'never arrived', [older], [undefined, undefined]],
])('creates a template once whose first %s %s', async (way, _, customTemplateList, ids) => {
  const path = way === 'check' ? `POST ${api}/effect/validate/task/create` : `POST ${api}/custom/publish`
  const sent: unknown[] = []
  const backend = useBackend({
    [`GET ${api}/list`]: { data: { customTemplateList: [older] } },
    [path]({ data }) {
      // The list changes as soon as a request arrives, even though that request then fails, as
      // when only the answer is lost.
      backend.answers[`GET ${api}/list`] = { data: { customTemplateList } }
      // `push` returns the new length, so the first request ends without an answer and the second
      // with a failure code.
      return sent.push(data.templateId || undefined) > 1 ? { code: '500' } : new Error('lost')
    },
  })
  onTestFinished(backend.end)
  const { check, publishTemplate } = openCheck()
  // Loaded before anything is sent, so template 7 is known to have been there already.
  await check.templates.load()
  check.selectedVerifyUser = { id: '101' } as never
  const send = () => (way === 'check' ? check.startValidate() : publishTemplate())
  await send()
  // One call may already have sent twice. The second call is made only if it didn't, which keeps
  // the count at two.
  if (sent.length < 2) await send()
  expect(sent).toEqual(ids)
})

it('sends the emptied description of a general template, and nothing for what it does not know', async () => {
  const backend = useBackend({ [`POST ${api}/general/publish`]: {} })
  onTestFinished(backend.end)
  const { check, publishTemplate } = openCheck()
  // `isEdit` without `isCustom` selects the general publication. The two emptied fields are to be
  // treated differently: `content` is sent empty, while `systemLlm` is left out.
  check.cachedDraft = {
    savePayload: { ...check.cachedDraft!.savePayload, templateId: '7', systemLlm: '' },
    publishMeta: { isEdit: true, isCustom: false },
  }
  // Not awaited, as the test needs only the request and not the way back that follows it.
  void publishTemplate()
  await vi.waitFor(() => expect(backend.requests).toHaveLength(1))
  const { data } = backend.requests[0]
  expect(data).toMatchObject({ templateId: '7', content: '' })
  expect(data).not.toHaveProperty('systemLlm')
})

it('lists a template whose page was left before it was published', async () => {
  const customTemplateList: object[] = []
  let answer = () => {}
  const backend = useBackend({
    // Answers with a fresh array each time, so the later `push` can't alter data the centre has
    // already taken in.
    [`GET ${api}/list`]: () => ({ data: { customTemplateList: [...customTemplateList] } }),
    [`POST ${api}/custom/publish`]: () => new Promise(done => (answer = () => done({}))),
  })
  onTestFinished(backend.end)
  const { result: centre } = mountSetup(useTemplateCentre)
  // The centre holds the empty list from here on, so template 8 can appear only through another
  // fetch.
  await centre.fetchTemplates()
  const { publishTemplate, unmount } = openCheck()
  void publishTemplate()
  await vi.waitFor(() => expect(backend.paths()).toContain(`POST ${api}/custom/publish`))
  unmount()
  // Added while the answer is still held back, so a fetch that follows the publication finds it.
  customTemplateList.push({ id: '8', templateName: '预算' })
  answer()
  await vi.waitFor(() => expect(centre.lists.data?.customTemplateList).toMatchObject([{ id: '8' }]))
})

it.each([
  ['check', '/effect/validate/task/create', 1],
  ['publication', '/custom/publish', 0],
])('tells the editor how a %s ended whose page was left', async (way, path, status) => {
  // The service's view of the draft, which the editor reads through the detail route. The last
  // column of the table is the value the editor should end with.
  let draftStatus = 0
  let answer: undefined | (() => void)
  const backend = useBackend({
    [`GET ${api}/custom/detail`]: () => ({
      data: { ...stored, sceneCode: 'customer-summary', draftStatus },
    }),
    [`POST ${api}${path}`]() {
      draftStatus = 2
      return new Promise(done => (answer = () => done({ data: { taskId: '1', runId: '2' } })))
    },
    // Stopping a check leaves its draft behind in status 1.
    [`POST ${api}/effect/validate/task/terminate`]: () => ((draftStatus = 1), {}),
  })
  let opener: undefined | Channel
  // Joins the editor's handlers to a new channel and keeps the other end, which is then given to
  // the check page as its opener.
  const openPage = async (_: string, { on }: any) => (([, opener] = makeChannel(on)), { ok: true })
  onTestFinished(standIn('pages', { openPage } as never))
  onTestFinished(backend.end)
  const { result: editor } = mountSetup(() => {
    const editor = useTemplateEditor(() => {})
    return { ...editor, ...useTemplateActions(editor, () => {}) }
  })
  editor.initPageMode({ id: '7' })
  await vi.waitFor(() => expect(editor.template.status).toBe('ready'))
  editor.templateForm.content = '客户的预算'
  await editor.handleNextStepRequest(editor.syncDraftStatus)

  const { check, publishTemplate, unmount } = openCheck(opener)
  check.cachedDraft!.savePayload.templateId = '7'
  check.selectedVerifyUser = { id: '101' } as never
  void (way === 'check' ? check.startValidate() : publishTemplate())
  // The request must be open before the page goes, or there would be no answer left to release.
  await vi.waitFor(() => expect(answer).toBeTruthy())
  unmount()
  await vi.waitFor(() => expect(editor.currentDraftStatus.value).toBe(2))
  // A publication uses up the draft, so the status falls to 0 before the answer. A check keeps its
  // 2 until the task is terminated.
  if (way === 'publication') draftStatus = 0
  answer!()
  await vi.waitFor(() => expect(editor.currentDraftStatus.value).toBe(status))
  expect(editor.isDirty()).toBe(false)
})

it('tells an editor that stays open as the first page about its publication', async () => {
  const backend = useBackend({ [`POST ${api}/custom/publish`]: {} })
  const goBack = vi.fn(async () => ({ ok: true }))
  const putBack = standIn('pages', { goBack } as never)
  onTestFinished(() => (putBack(), backend.end(), void stack.splice(0)))
  const checkEnded = vi.fn()
  const { page, publishTemplate } = openCheck(makeChannel({ checkEnded })[1])
  // With two pages on the stack the way back is min(2, max(2 - 1, 1)) = 1. The editor therefore
  // stays open and has to be told that the check has ended.
  stack.push(makePage('/pages/template/edit', undefined, undefined, 0), page)
  await publishTemplate()
  expect(goBack).toHaveBeenCalledWith(1)
  expect(checkEnded).toHaveBeenCalled()
})
