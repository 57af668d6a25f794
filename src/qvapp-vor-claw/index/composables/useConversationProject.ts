/*
 * Looks up a project name whenever the conversation id changes and returns it as a ref, empty when
 * the answer names no project.
 */
import { ref, watch } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { isOk } from '@/qv-base/http/http'
import { fetchConversationProject } from '../../composables/clawApi'

/** The name of the project that the open conversation belongs to. */
export function useConversationProject(conversationId: () => string | undefined) {
  const { begin } = useLatest()
  const projectName = ref('')
  watch(conversationId, async id => {
    // This runs for an empty id too, so a late answer for the conversation just left can't bring
    // its name back.
    const isLatest = begin()
    if (!id) return void (projectName.value = '')
    const { code, data } = await fetchConversationProject(id)
    if (isLatest() && isOk(code)) projectName.value = (data?.projectId && data.projectName) || ''
  })
  return projectName
}
