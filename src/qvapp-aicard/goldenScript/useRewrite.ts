/*
 * Runs one rewrite command at a time on a quote and holds the result. A command works on the last
 * result, or on the quote's own text if there is none; a refresh repeats the last command on the
 * quote's own text. Runs are numbered, and an answer counts only while its number is the current
 * one.
 */
import { computed, onScopeDispose, ref } from 'vue'
import { analyticsEvents } from '@/utils/qt-analytics'
import { goldenContentRewrite } from './api/goldenQuotes'

export interface RewriteCommand {
  label: string
  value: string
}

/** Rewrites a quote; each rewrite builds on the last result. */
export function useRewrite(quote: () => { goldenId: string; goldenContent: string }) {
  const content = ref('')
  /** The code of the running command. */
  const rewriteStyle = ref('')
  const loading = computed(() => rewriteStyle.value !== '')
  const workingText = computed(() => content.value || quote().goldenContent)
  let lastCommand: RewriteCommand | undefined
  let rewriteCommand: { abort(): void } | undefined
  let run = 0

  /** `earlier` is the result that shows again if the rewrite fails. */
  function rewrite(command: RewriteCommand, earlier: string) {
    if (loading.value) return
    const own = ++run
    const finish = (text?: string) => {
      if (own !== run) return
      // An empty answer is treated like a failure.
      content.value = text || earlier
      rewriteStyle.value = ''
    }
    lastCommand = command
    rewriteStyle.value = command.value
    analyticsEvents.GoldenScript.goldenSentenceCardClickRewriteCmd({
      extension_field_1: JSON.stringify(command.value),
    })
    rewriteCommand = goldenContentRewrite(
      {
        goldenId: quote().goldenId,
        goldenContent: workingText.value,
        commandCode: command.value,
        commandMsg: command.label,
      },
      { success: ({ data }) => finish(data), fail: () => finish() },
    )
  }

  const onTagClick = (command: RewriteCommand) => rewrite(command, content.value)

  function onRefresh() {
    if (!lastCommand || loading.value) return
    const earlier = content.value
    // With no result, `workingText` falls back to the quote's own text.
    content.value = ''
    rewrite(lastCommand, earlier)
  }

  function reset() {
    // Raised before the abort, so that a callback set off by it is already outdated.
    run++
    rewriteCommand?.abort()
    rewriteCommand = lastCommand = undefined
    content.value = rewriteStyle.value = ''
  }
  onScopeDispose(reset)
  return { content, rewriteStyle, loading, workingText, onTagClick, onRefresh, reset }
}
