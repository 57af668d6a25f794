/*
 * Checks that a slow save does not close or overwrite a form that the user has opened again in the
 * meantime. Each test starts the save without awaiting it, may reopen the form, and then looks at
 * what the finished save has left.
 */
import { expect, it, onTestFinished } from 'vitest'
import { nextTick, ref } from 'vue'
import { useBackend } from '@/qv-base/testing/backend'
import { useReanalysis } from './useReanalysis'
import { useSpecialVisit } from './useSpecialVisit'

it.each([true, false])(
  'after a special visit is stored, form opened again meanwhile: %s',
  async isReopened => {
    onTestFinished(useBackend().end)
    const form = useSpecialVisit(() => ({ id: '5' }))
    form.visible = true
    const saving = form.subVisitStatusConfirm({
      visitType: '1',
      visitLabel: 'old_customer',
      specialReason: '老',
    })
    if (isReopened) {
      await nextTick()
      await nextTick()
      // The value ends as true, just as it began, so comparing it before and after the save would
      // not reveal the reopening.
      form.visible = false
      form.visible = true
    }
    await saving
    expect(form.visible).toBe(isReopened)
  },
)

it.each([
  [true, ['gone', 'new'], [true, true]],
  [false, ['kept'], [false, false]],
])(
  'after a re-analysis is accepted, models chosen anew meanwhile: %s',
  async (isReopened, values, visible) => {
    const models = { data: [{ id: 'kept' }, { id: 'new' }] }
    const backend = useBackend({ 'GET /ai-voice/model/available/list': models })
    onTestFinished(backend.end)
    const showsModels = ref(true)
    const { choice, bindAnalysis } = useReanalysis(
      () => '5',
      showsModels,
      () => {},
    )
    // The server no longer lists 'gone', so it is dropped with a toast and the re-analysis goes on
    // with 'kept'.
    Object.assign(choice, { visible: true, values: ['gone', 'kept'] })
    const sending = bindAnalysis()
    if (isReopened) {
      await nextTick()
      await nextTick()
      choice.visible = showsModels.value = false
      choice.visible = showsModels.value = true
      // The new choice holds 'gone' again, to show that the earlier sending leaves it alone.
      choice.setPreviewVisitAnalysisVal(['gone', 'new'])
    }
    await sending
    expect(backend.toasts).toEqual(['所选模型已失效，请重新选择', '提交成功'])
    expect([choice.values, [choice.visible, showsModels.value]]).toEqual([values, visible])
  },
)
