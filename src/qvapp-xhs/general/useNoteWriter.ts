/*
 * Holds a conversation of notes and suggestions with the writing service. `start` restores stored
 * entries or opens a stream, whose messages gather in `received` and `title`; `draft` is computed
 * from these. When the connection closes, or the next suggestion is sent before that, the draft
 * moves into `entries` and `isOpen` turns false, so that it moves only once. `start` has to come
 * before the other calls, as it sets the query that goes into each stream request.
 */
import { computed, ref } from 'vue'
import { apiUrl, useAnswerStream } from '@/components/ai/chat/useAnswerStream'
import { showToast } from '@/platform/dialogs'
import { logNote, reportError } from '@/platform/log'
import type { Query } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { failureText } from '@/qv-base/http/failure'
import { getEstateInfoSync, getUserInfoSync } from '@/qv-base/utils/store'
import type { SseMessage } from '@/utils/sse'
import { listNotes, noteStreamPath, publishNote } from './noteApi'
import { shareNote } from './notePlatform'
import { generationParams, noteIdOf, readNoteText, sharedText, type Note } from './notes'
import { useWritingSteps } from './useWritingSteps'

export type NoteEntry = { id: number } & (
  { type: 'user'; content: string } | ({ type: 'assistant'; sessionId: string } & Note)
)

/** The page's notes, so that reloading it shows them instead of writing them again. */
const writtenKey = 'qvapp-xhs-written-notes'
interface WrittenNotes {
  query: Query
  sessionId: string
  entries: NoteEntry[]
}
export const forgetWrittenNotes = () => storage.remove(writtenKey)

/** Writes a note over a stream, rewrites it on a suggestion, and shares the latest version. */
export function useNoteWriter() {
  const stream = useAnswerStream('text/event-stream')
  const stepList = useWritingSteps()
  const entries = ref<NoteEntry[]>([])
  const isGenerating = ref(false)
  /** The stream is open and its note is not among the entries yet. */
  const isOpen = ref(false)
  const failure = ref('')
  const received = ref('')
  const title = ref('')
  /** The service has said that the note is complete. */
  const isComplete = ref(false)
  // `isIncomplete` also turns true when writing ends without a 'close' event, or with one after a
  // failure, so a text that was cut off is kept but marked.
  const draft = computed<Note>(() => ({
    title: title.value,
    ...readNoteText(received.value),
    isIncomplete: !isGenerating.value && !isComplete.value,
  }))
  const latest = computed(() => entries.value.filter(entry => entry.type === 'assistant').at(-1))
  /** The text of the input. */
  const suggestion = ref('')
  let query: Query = {}
  let lastQuestion: string | undefined
  // Outlives a generation, so that a suggestion goes on in the same session. `noteId` is cleared
  // by each generation and looked up again.
  let sessionId = ''
  let noteId = ''

  // Without received text `isOpen` drops at once; with some it stays true, so that `keepDraft` can
  // still move the partial note into the entries. The input is filled only when it is empty, so
  // words typed in the meantime stay.
  function fail(text: string) {
    failure.value = text
    isGenerating.value = false
    // The service may keep the connection open.
    isOpen.value &&= Boolean(received.value)
    stepList.stop()
    // A refused suggestion goes back into the input, to be changed there.
    suggestion.value ||= lastQuestion ?? ''
  }

  function onMessage({ event, data }: SseMessage) {
    const payload = data?.data
    if (event === 'message' && payload?.content) received.value += payload.content
    else if (event === 'title' && payload?.title) title.value = payload.title
    else if (event === 'start' && data?.conversation_id) sessionId = String(data.conversation_id)
    else if (event === 'error' && payload?.content) {
      const text = failureText(payload.content, '生成失败，请重试')
      showToast(text)
      fail(text)
    } else if (event === 'close') {
      isGenerating.value = false
      isComplete.value = !failure.value
      stepList.finish()
      // The connection may outlast this event, and the draft joins `entries` only later. Storing
      // both here lets a reload in between find the note.
      store(entriesWithDraft())
    }
  }

  const hasDraft = () => {
    const { paragraphs, tags } = draft.value
    return isOpen.value && Boolean(title.value || paragraphs.length || tags.length)
  }
  const entriesWithDraft = (): NoteEntry[] =>
    hasDraft()
      ? [...entries.value, { id: entries.value.length, type: 'assistant', sessionId, ...draft.value }]
      : entries.value
  const store = (notes: NoteEntry[]) =>
    storage.set(writtenKey, { query, sessionId, entries: notes } satisfies WrittenNotes)

  function keepDraft() {
    // Read first, because clearing `isOpen` makes `hasDraft` false. A second call therefore moves
    // nothing and returns false.
    const hasNote = hasDraft()
    entries.value = entriesWithDraft()
    isOpen.value = false
    if (hasNote) store(entries.value)
    return hasNote
  }

  async function findNote() {
    const notes = await listNotes()
    noteId = sessionId && noteIdOf(notes, sessionId)
  }

  function onClose() {
    // Has to come before `keepDraft`: `isIncomplete` is false while generating, so a note that was
    // cut off would be kept as a whole one.
    isGenerating.value = false
    stepList.finish()
    if (!keepDraft() && !failure.value) fail('生成失败，请重试')
    findNote().catch(error => reportError('notes', error))
  }

  function generate(question?: string) {
    if (isGenerating.value) return
    lastQuestion = question
    isGenerating.value = isOpen.value = true
    isComplete.value = false
    // This empties the draft, which is why `regenerate` calls `keepDraft` beforehand.
    received.value = title.value = failure.value = noteId = ''
    const { id: userId, tenant } = getUserInfoSync()
    const body = {
      tenantId: tenant?.id,
      estateId: getEstateInfoSync().id,
      userId,
      generateInitFlag: !question,
      ...generationParams(query),
      ...(question && { question, sessionId: sessionId || undefined }),
    }
    stream.open(apiUrl(noteStreamPath), body, {
      onMessage,
      onClose,
      onError: failure => fail(failureText(failure, '生成失败，请重试')),
    })
  }

  function start(pageQuery: Query) {
    query = pageQuery
    const written: WrittenNotes | undefined = storage.get(writtenKey)
    // Compared as text, so the order of the keys counts: the same values in another order are
    // another query, and the note is written anew.
    if (written && JSON.stringify(written.query) === JSON.stringify(query)) {
      entries.value = written.entries
      sessionId = written.sessionId
      return
    }
    stepList.start()
    generate()
  }

  function regenerate() {
    const content = suggestion.value.trim()
    if (isGenerating.value) return
    if (!content) return showToast('请输入优化建议')
    keepDraft()
    // This suggestion replaces an earlier one that led to no note.
    if (entries.value.at(-1)?.type === 'user') entries.value.pop()
    // The id is the position in the list. If suggestion 1 was just taken out after note 0, the new
    // suggestion is 1 again.
    entries.value.push({ id: entries.value.length, type: 'user', content })
    suggestion.value = ''
    generate(content)
  }

  async function publish() {
    const note = isOpen.value ? draft.value : (latest.value ?? draft.value)
    const content = sharedText(note)
    if (!(await shareNote(note.title, content))) return
    // The lookup in `onClose` may have failed, may still be running or, while the connection is
    // open, may not have begun.
    if (!noteId) await findNote()
    if (noteId && sessionId) await publishNote({ id: noteId, sessionId, title: note.title, content })
    else logNote('no stored note to mark as published')
  }

  // `regenerate` sends what is in the input, which `fail` has refilled, and not `lastQuestion`
  // itself. An edited suggestion goes out as edited; an emptied one only brings the toast.
  const retry = () => (lastQuestion ? regenerate() : generate())

  return {
    steps: stepList.steps,
    entries,
    draft,
    latest,
    isOpen,
    isGenerating,
    failure,
    suggestion,
    start,
    regenerate,
    retry,
    publish,
  }
}
