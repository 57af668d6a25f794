import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { terminateValidateTask } from '@/api/template-api'
import { standIn } from '@/platform/phone'
import { useValidateRun, type ValidateRun } from './check/useValidateRun'
import { usePromptPolish } from './editor/usePromptPolish'
import { getEditorDataSources, insertSlashTag } from './editorDataSources'

vi.mock('@/api/template-api', () => ({
  terminateValidateTask: vi.fn(async () => {}),
  validateTaskStreamUrl: () => '/check',
  promptPolishStreamUrl: () => '/polish',
}))

const showToast = vi.fn()
let scope = effectScope()
let putBack: () => void
beforeEach(() => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  scope = effectScope()
  putBack = standIn('dialogs', { showToast })
})
afterEach(() => {
  // The scope is stopped while the fake timers are still installed, so clean-up clears the timers
  // that the test itself created.
  scope.stop()
  putBack()
  vi.useRealTimers()
})
const message = (event: string, data?: unknown) => ({ event, data, rawData: '' })
/**
 * Two seconds are ample for short texts. At the pace of `useStreamedText`, three characters take
 * two ticks of 30 ms, two characters and then one, and a third tick reports the end.
 */
const settle = () => vi.advanceTimersByTime(2000)

describe('polishing a prompt', () => {
  function started(text = '原文') {
    const prompt = ref(text)
    const polish = scope.run(() => usePromptPolish(prompt, () => ['', '']))!
    polish.start()
    return { prompt, polish }
  }
  // The whole answer arrives and the stream ends without any time passing, so the text is still
  // waiting to be shown when this returns.
  function answer(polish: ReturnType<typeof usePromptPolish>, content: string) {
    polish.handleMessage(message('chunk', { content }))
    polish.handleMessage(message('complete'))
    polish.handleEnd()
  }

  it('refuses a blank prompt', () => {
    const { polish } = started(' ')
    settle()
    // The blank prompt must leave the url empty even after the delay, so no request would have
    // been made.
    expect([polish.sseUrl.value, showToast.mock.calls]).toEqual(['', [['请输入内容']]])
  })

  it.each([
    ['adopt', '第二稿'],
    ['reject', '原文'],
  ] as const)('shows all text before it is done; %s after a second round', (action, text) => {
    const { prompt, polish } = started()
    answer(polish, '第一稿')
    expect(polish.polishStatus.value).toBe('streaming')
    settle()
    expect([polish.polishStatus.value, polish.polishResultText.value]).toEqual(['done', '第一稿'])
    // The second round starts before the first is adopted. Rejecting must therefore bring back the
    // text from before both rounds, not the first draft.
    polish.start()
    answer(polish, '第二稿')
    settle()
    polish[action]()
    expect(prompt.value).toBe(text)
  })

  it('keeps the prompt when the stream breaks', () => {
    const { prompt, polish } = started()
    polish.handleMessage(message('chunk', { content: '半截' }))
    // An end without a preceding `complete` counts as a break, and the partial text is dropped.
    polish.handleEnd()
    expect([prompt.value, polish.polishStatus.value]).toEqual(['原文', 'idle'])
    expect(showToast).toHaveBeenCalledOnce()
  })

  it('inserts a tag once', () => {
    insertSlashTag('test', 3, 51, '手册')
    // The id is now a string, yet it gives the same token as the number 51 and is refused as a
    // duplicate.
    insertSlashTag('test', 3, '51', '手册')
    expect(getEditorDataSources('test').map(({ token }) => token)).toEqual(['tq:3:51|手册'])
    expect(showToast.mock.calls.flat()).toEqual(['添加成功', '该内容已插入'])
  })
})

describe('a running check', () => {
  const task = { taskId: 't', runId: 'r' }
  // Each step is one event that a run can receive, so the table below can combine them in any
  // order.
  const steps = {
    text: (run: ValidateRun) => run.handleStreamMessage(message('message', { content: '客户意向明确' })),
    complete: (run: ValidateRun) => run.handleStreamMessage(message('message', '[DONE]')),
    error: (run: ValidateRun) => run.handleStreamMessage(message('error', { message: '超时' })),
    broken: (run: ValidateRun) => run.handleStreamError({}),
    close: (run: ValidateRun) => run.handleStreamClose(),
    stop: (run: ValidateRun) => run.interruptCurrentTask(),
  }

  // A close without `[DONE]` still succeeds if text has arrived, but not if none has. An error
  // message is added below the text, whereas a broken connection replaces the text. After a stop,
  // later events change nothing.
  it.each<[(keyof typeof steps)[], string, number]>([
    [['text', 'complete', 'close'], '客户意向明确', 3],
    [['text', 'close'], '客户意向明确', 3],
    [['close'], '', 2],
    [['text', 'error', 'close'], '客户意向明确\n\n超时', 4],
    [['text', 'broken', 'close'], '效果验证失败，请稍后重试', 4],
    [['stop', 'error', 'broken', 'close', 'stop'], '', 1],
  ])('ends after %j', async (names, analysisText, currentDraftStatus) => {
    const run = scope.run(useValidateRun)!
    run.startAnalyzeStream(task)
    for (const name of names) await steps[name](run)
    settle()
    expect(run).toMatchObject({ analysisText, currentDraftStatus, loadingResult: 'done', sseUrl: '' })
    // The last case stops twice, but the server may be asked to terminate just once.
    expect(terminateValidateTask).toHaveBeenCalledTimes(names.includes('stop') ? 1 : 0)
  })

  it('does not report a failed stop as done', async () => {
    // Rejects the next call only, so the failure does not leak into other calls.
    vi.mocked(terminateValidateTask).mockRejectedValueOnce({})
    const run = scope.run(useValidateRun)!
    run.startAnalyzeStream(task)
    // A failed request makes the stop resolve to false instead of throwing; the stream is closed
    // all the same.
    expect(await run.interruptCurrentTask()).toBe(false)
    expect(run).toMatchObject({
      currentDraftStatus: 2,
      sseUrl: '',
      problem: expect.stringContaining('未能停止'),
    })
    expect(showToast).toHaveBeenCalledWith('终止验证失败')
  })
})
