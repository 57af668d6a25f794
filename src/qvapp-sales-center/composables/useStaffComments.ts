/*
 * Holds the comments of a staff member, a reply thread for each opened comment, and the state of
 * the input box. Top-level comments and replies share one thread shape and one page loader, told
 * apart by the root id. Posting and deleting change the loaded threads in place and report changes
 * in the number of top-level comments through onCountChange. If an answer was lost, the comments
 * are read again into a fresh thread that replaces the shown one when it has loaded.
 */
import { until } from '@vueuse/core'
import { reactive, ref, toRef } from 'vue'
import {
  createStaffComment,
  deleteStaffComment,
  listStaffCommentReplies,
  listStaffComments,
  type StaffComment,
} from '@/api/staff-comment-api'
import { useReread } from '@/composables/useReread'
import { useSave } from '@/composables/useSave'
import { showToast } from '@/platform/dialogs'
import { failureText } from '@/qv-base/http/failure'
import { makeClientSessionId } from '@/stores/voiceSalesHelpers'
import { sameId } from '@/utils/ids'
import { check } from '../utils/checks'

const mostReplies = 10
const pageSize = 20

/**
 * A function, so that no two threads share an items array or a cursor.
 */
const emptyThread = () => ({
  items: [] as StaffComment[],
  loading: false,
  loaded: false,
  error: '',
  expanded: false,
  hasMore: false,
  cursor: {} as object,
})
type Thread = ReturnType<typeof emptyThread>

/**
 * User id 0 without a name stands for the AI summary; other nameless authors show a dash.
 */
export const authorNameOf = (comment: StaffComment) =>
  comment.authorName || (String(comment.authorUserId) === '0' ? 'AI盘销总结' : '-')
/**
 * Gives an empty string for a top-level comment, whose root id is null, undefined or 0.
 */
const rootIdOf = (comment: StaffComment) =>
  String(comment.rootCommentId ?? '0') === '0' ? '' : String(comment.rootCommentId)
const find = (thread: Thread, id: unknown) => thread.items.find(item => sameId(item.id, id))

export function useStaffComments(userId: () => string, onCountChange: (by: number) => void) {
  const top = ref(emptyThread())
  const threads = reactive<Record<string, Thread>>({})
  const input = reactive({
    visible: false,
    text: '',
    target: null as { rootCommentId: string; userId: string; name: string } | null,
  })
  // The body and key of the last unfinished post; an empty signature matches no body.
  let attempt = { signature: '', key: '' }

  function threadOf(id: string) {
    threads[id] ??= emptyThread()
    return threads[id]
  }

  /** A reload replaces the thread object, so a late page lands in one that is no longer shown. */
  async function loadPage(thread: Thread, rootId = '') {
    // Keeps two calls from fetching the same page and stops at the end. A thread whose first page
    // failed is not loaded, so it can be tried again.
    if (thread.loading || (thread.loaded && !thread.hasMore)) return
    Object.assign(thread, { loading: true, error: '' })
    try {
      const params = { pageSize, ...thread.cursor }
      const { data } = await (rootId
        ? listStaffCommentReplies(userId(), rootId, params)
        : listStaffComments(userId(), params))
      check(Array.isArray(data?.items) && typeof data.hasMore === 'boolean', '评论分页结果格式异常')
      const { nextCursorTime: cursorTime, nextCursorId: cursorId, hasMore } = data
      // Comments that moved to a later page because newer ones were added are already listed and
      // are left out.
      thread.items.push(...data.items.filter(item => !find(thread, item.id)))
      Object.assign(thread, { hasMore, cursor: { cursorTime, cursorId } })
      // Checked after the items are added, so they stay listed even if the cursor is missing.
      check(!hasMore || (cursorTime && cursorId), rootId ? '回复分页游标缺失' : '评论分页游标缺失')
      thread.loaded = true
    } catch (failure) {
      // Replies and a first page show their error in the thread; a further page of comments has a
      // list to keep, so a toast is enough.
      if (rootId || !thread.loaded)
        thread.error = failureText(failure, rootId ? '回复加载失败' : '评论加载失败')
      else showToast(failureText(failure, '加载更多失败'))
    } finally {
      thread.loading = false
    }
  }

  function reload() {
    top.value = emptyThread()
    for (const id of Object.keys(threads)) delete threads[id]
    // Passes top.value rather than the new object itself, because changes must go through the
    // reactive proxy to be seen.
    return loadPage(top.value)
  }
  /** After a lost answer. What is on show stays until the comments arrive. */
  useReread(async () => {
    const fresh = emptyThread()
    let known: number
    do {
      known = fresh.items.length
      // Reads as far as the user had got: with 45 comments shown and full pages of 20, three pages
      // are loaded. A page that adds nothing, as after a failure, ends the loop.
      await loadPage(fresh)
    } while (fresh.hasMore && fresh.items.length > known && fresh.items.length < top.value.items.length)
    if (!fresh.loaded) return false
    top.value = fresh
    for (const [id, { expanded }] of Object.entries(threads)) {
      // Open threads are read anew; closed ones are dropped and load when they are next opened.
      if (expanded) void expand(id, true)
      else delete threads[id]
    }
  })
  const loadMore = async () => top.value.loaded && loadPage(top.value)

  async function expand(id: string, isReset = false) {
    // A fresh thread also clears the error of a failed try. One that is loading is kept, so its
    // request is not doubled.
    if (isReset || !(threadOf(id).loaded || threadOf(id).loading)) threads[id] = emptyThread()
    threads[id].expanded = true
    if (!threads[id].loaded) await loadPage(threads[id], id)
  }

  const openInput = (target: typeof input.target = null) =>
    void Object.assign(input, { visible: true, text: '', target })

  function reply(head: StaffComment, comment: StaffComment) {
    if (comment.deleted) return
    // The limit counts the replies of the head comment, even when the user answers one of its
    // replies. A missing count becomes NaN and lets the reply through.
    if (Number(head.replyCount) >= mostReplies) return showToast('最多可添加10条回复')
    openInput({
      rootCommentId: String(head.id),
      userId: String(comment.authorUserId ?? '0'),
      name: authorNameOf(comment),
    })
  }

  function addReply(rootId: string, created: StaffComment) {
    const head = find(top.value, rootId)
    // Without its head comment in the list there is nowhere to put the reply, so everything is
    // loaded again.
    if (!head) return void reload()
    head.replyCount = Number(head.replyCount ?? 0) + 1
    // A loaded thread gets the reply at its end without a request; otherwise expand fetches the
    // thread.
    if (threadOf(rootId).loaded && !find(threads[rootId], created.id)) threads[rootId].items.push(created)
    void expand(rootId)
  }

  const { save: send, busy: isSending } = useSave(
    async () => {
      const body = {
        content: input.text.trim(),
        rootCommentId: input.target?.rootCommentId ?? '0',
        replyToUserId: input.target?.userId ?? '0',
      }
      if (!body.content) return
      // The same text keeps its key, so the server recognises a repeat after a lost response.
      const signature = JSON.stringify(body)
      if (attempt.signature !== signature) attempt = { signature, key: makeClientSessionId('staff-comment') }
      try {
        const { data } = await createStaffComment(userId(), body, attempt.key)
        check(data?.id, '评论创建结果格式异常')
        // Posted, so the same text sent once more is a new comment with a new key.
        attempt.signature = ''
        // A comment that a reread has already listed is neither added nor counted a second time.
        if (body.rootCommentId !== '0') addReply(body.rootCommentId, data)
        else if (!find(top.value, data.id)) {
          top.value.items.unshift({ ...data, replyCount: 0 })
          onCountChange(1)
        }
      } catch (failure) {
        return showToast(failureText(failure, '评论发布失败'))
      }
      return true
    },
    { visible: toRef(input, 'visible') },
  )

  async function deleteComment(comment: StaffComment) {
    try {
      await deleteStaffComment(userId(), comment.id)
    } catch (failure) {
      showToast(failureText(failure, '删除失败'))
      // Passed on after the toast, so the caller learns that nothing was deleted.
      throw failure
    }
    const rootId = rootIdOf(comment)
    // The entry stays in place, marked and emptied, so the replies below it keep their head. If it
    // is not loaded, the change goes to a throwaway object.
    Object.assign(find(rootId ? threadOf(rootId) : top.value, comment.id) ?? {}, {
      content: '',
      deleted: true,
    })
    const head = find(top.value, rootId)
    if (!rootId) onCountChange(-1)
    else if (head) head.replyCount = Math.max(0, Number(head.replyCount ?? 0) - 1)
  }

  async function pageUntil(thread: Thread, id: string, rootId = '') {
    await until(() => thread.loading).toBe(false)
    // A cursor that did not move means that the last load failed or led nowhere, which ends the
    // loop instead of repeating the request forever.
    for (let before = ''; !find(thread, id) && thread.hasMore && before !== JSON.stringify(thread.cursor);) {
      before = JSON.stringify(thread.cursor)
      await loadPage(thread, rootId)
    }
    return !!find(thread, id)
  }

  /** Loads pages until the comment is listed. */
  async function reveal(id: string, rootId = '0') {
    // A reply needs its head comment first: the top list is paged to the root id, then that thread
    // to the reply.
    if (!id || !(await pageUntil(top.value, rootId === '0' ? id : rootId))) return false
    if (rootId === '0') return true
    await expand(rootId)
    return pageUntil(threads[rootId], id, rootId)
  }

  return {
    top,
    threads,
    input,
    reload,
    loadMore,
    loadPage,
    expand,
    openInput,
    reply,
    send,
    isSending,
    deleteComment,
    reveal,
  }
}
