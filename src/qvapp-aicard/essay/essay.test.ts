/*
 * Tests the filter menus, the reading of an essay and the dictation without a device. Mocks
 * replace the recorder, the speech recognition, the files and the page hook. They leave their
 * callbacks in `heard` or on `recorder`, so a test can send a late result or hide the page at a
 * chosen moment. Fake timers drive all durations.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { showToast } from '@/platform/dialogs'
import { allOptions, filterOf, optionsOf, withChoice } from './filterMenus'
import { useDictation } from './useDictation'
import { useEssayTake } from './useEssayTake'

/**
 * Calls of `vi.mock` are hoisted above the imports, so the objects that their factories share with
 * the tests have to be hoisted too.
 */
const { recorder, heard, speech } = vi.hoisted(() => ({
  recorder: {} as Record<string, any>,
  heard: {} as Record<string, (about?: any) => void>,
  speech: { start: vi.fn(), stop: vi.fn(), text: { value: '' } },
}))
vi.mock('@/platform/dialogs')
vi.mock('@/platform/pages', () => ({ onPageHide: (hook: () => void) => void (heard.hide = hook) }))
vi.mock('@/platform/files', () => ({
  copyFile: async () => ({ path: 'saved' }),
  removeFile: async () => true,
}))
vi.mock('@/utils/customerRecorderManager', async () => {
  const { createListeners } = await import('@/utils/recorder/listeners')
  const state = { feature: 'essay', isRecording: false, file: '' }
  // Fills the hoisted object instead of making a new one. A test that sets `file` or `feature`
  // thereby changes the recorder that the code under test uses.
  return {
    customerRecorderManager: Object.assign(recorder, createListeners(), state, {
      collectLateFiles: () => [],
      hasInterruptedTake: () => false,
      deleteCache() {},
      resetStartFailedState() {},
      start() {
        recorder.isRecording = true
        // The event comes in a later task, after `start` has returned, so the code can't rely on
        // an immediate answer.
        setTimeout(recorder.emit, 0, 'onStart')
        return 1
      },
      stop() {
        recorder.isRecording = false
        // The file is read at the moment of the stop; an empty one plays a recording that ended
        // without a file.
        const result = { tempFilePath: recorder.file, duration: 0, fileSize: 0, format: 'mp3' }
        setTimeout(recorder.emit, 0, 'onStop', result)
      },
    }),
  }
})
vi.mock('@/qv-base/utils/recordPermission', () => ({ checkRecordPermission: async () => ({ result: 1 }) }))
// Of the essay modules imported above, only the dictation reads a value from the api, its text
// limit. The others import types at most.
vi.mock('./api/essay', () => ({ maxEssayLength: 500 }))
vi.mock('@/composables/useSpeechRecognition', () => ({
  useSpeechRecognition: (hear: () => void) => ((heard.speech = hear), { ...speech, isListening: ref(false) }),
}))

/**
 * The composables register cleanup with the current scope, so they need one although no component
 * is mounted.
 */
const inScope = <T>(use: () => T) => effectScope().run(use)!
// Clearing the storage keeps a test from finding what an earlier one stored.
beforeEach(() => {
  vi.useFakeTimers().clearAllMocks()
  localStorage.clear()
})
afterEach(() => void vi.useRealTimers())

it('resets the menus below a model, and sends null for an all option', () => {
  let choices = withChoice(allOptions, 'speechId', { id: 's', label: '' })
  choices = withChoice(withChoice(choices, 'studyStatus', { id: 0, label: '' }), 'modelId', {
    id: 'm',
    label: '',
  })
  // The status survives the change of model, and its 0 must not turn into null. The speech chosen
  // first is gone.
  expect(filterOf(choices)).toEqual({ modelId: 'm', dimensionId: null, speechId: null, studyStatus: 0 })
  expect(optionsOf('dimensionId', choices, [{ modelId: 'm', modelName: '' }], [])).toEqual([])
})

async function read(take: ReturnType<typeof useEssayTake>, seconds: number) {
  void take.start()
  // Adds 300 ms of slack to the reading time, so 1 second gives 1.3, still below the minimum of 3.
  await vi.advanceTimersByTimeAsync(300 + seconds * 1000)
}

it.each([
  ['a full take', 5, 'file', 2, undefined],
  ['a short take', 1, 'file', 0, '录音时长过短'],
  ['a stop without a file', 5, '', 0, '录音处理失败'],
])('handles %s', async (_, seconds, tempFilePath, state, toast) => {
  const take = inScope(() => useEssayTake('1'))
  recorder.file = tempFilePath
  await read(take, seconds)
  expect(take.isRecord.value).toBe(1)
  take.stop()
  await vi.advanceTimersByTimeAsync(300)
  expect(take.isRecord.value).toBe(state)
  expect((vi.mocked(showToast).mock.lastCall?.[0] as any)?.title).toBe(toast)
  // The takes live in a keeper that these tests share. One left behind would be picked up by the
  // next test that opens essay 1.
  take.discard()
})

it('takes up a reading that was closed without being given up, once the same essay opens', async () => {
  const scope = effectScope()
  recorder.file = 'file'
  await read(
    scope.run(() => useEssayTake('1'))!,
    5,
  )
  // The session has expired, or a tapped message has taken the app elsewhere.
  scope.stop()
  await vi.advanceTimersByTimeAsync(300)

  // The other essay opens first and must not claim the reading, which belongs to essay 1.
  const [other, same] = ['2', '1'].map(id => inScope(() => useEssayTake(id)))
  await vi.advanceTimersByTimeAsync(0)
  expect([other.isRecord.value, same.isRecord.value, same.takePath.value]).toEqual([0, 2, 'saved'])
  same.discard()
  // Opening the essay once more shows that the discard also removed what was kept.
  const later = inScope(() => useEssayTake('1'))
  await vi.advanceTimersByTimeAsync(0)
  expect(later.isRecord.value).toBe(0)
})

it("ignores another page's recording", () => {
  const take = inScope(() => useEssayTake('1'))
  // Events that arrive while another feature owns the recorder must change no state and show no
  // toast.
  recorder.feature = 'panke'
  recorder.emit('onStart')
  recorder.emit('onError', { errMsg: '' })
  recorder.feature = 'essay'
  expect([take.isRecord.value, vi.mocked(showToast).mock.calls]).toEqual([0, []])
})

it('stops dictation after 301 s, and drops a result that follows a cancel', async () => {
  const dictation = inScope(() => useDictation(() => {}))
  dictation.start()
  // 200 ms pass for the debounce and then 300 ticks. The count stands at 300, which isn't over the
  // limit yet; the next tick stops it.
  await vi.advanceTimersByTimeAsync(200 + 300_000)
  expect(speech.stop).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1000)
  expect(speech.stop).toHaveBeenCalledOnce()
  dictation.cancel()
  heard.speech('迟到的结果')
  expect([dictation.isRecord.value, dictation.text.value]).toEqual([0, ''])
})

it('keeps what was dictated for confirmation when a call takes the screen', async () => {
  const dictation = inScope(() => useDictation(() => {}))
  const hideAfter = async (said: string) => {
    speech.text.value = said
    dictation.start()
    await vi.advanceTimersByTimeAsync(200)
    heard.hide()
    // The page is hidden by now, so this late result must neither replace the kept text nor revive
    // an empty dictation.
    heard.speech('迟到的结果')
    return [dictation.isRecord.value, dictation.text.value]
  }
  expect(await hideAfter('')).toEqual([0, ''])
  expect(await hideAfter('先看楼王')).toEqual([2, '先看楼王'])
  expect(speech.stop).toHaveBeenLastCalledWith(true)
})
