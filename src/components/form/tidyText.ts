import { computed, nextTick, type Ref } from 'vue'

/** The `v-model` of an input whose text is tidied while it is typed. The caret stays where the user types. */
export const useTidyText = (
  input: Readonly<Ref<HTMLInputElement | null | undefined>>,
  text: Ref<string>,
  tidy: (typed: string) => string,
) =>
  computed({
    get: () => text.value,
    async set(typed: string) {
      const before = typed.slice(0, input.value?.selectionStart ?? typed.length)
      text.value = tidy(typed)
      await nextTick()
      const kept = text.value ?? ''
      if (!input.value || kept === typed) return
      // When the owner keeps the old value, Vue sees no reason to update the input.
      input.value.value = kept
      const isTaken = kept === tidy(typed)
      const caret = isTaken ? tidy(before).length : kept.length - typed.length + before.length
      input.value.setSelectionRange(caret, caret)
    },
  })
