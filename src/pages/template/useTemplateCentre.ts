/*
 * Holds the state of the template page: the lists by category, the choice, deletion and handing
 * the choice back to the opener. The page parameters must be set before the first fetch, because
 * the request and the selection mode depend on them. Loaded templates are collected by id, and the
 * choice is a list of ids resolved against that collection, so it survives a change of category.
 * While a template is being validated, the lists are fetched again at intervals.
 */
import { computed, reactive, ref, watch } from 'vue'
import { deleteTemplate, fetchTemplateList, type SummaryTemplate } from '@/api/template-api'
import { TemplateDraftStatus } from '@/api/template-records'
import { goBackOrHome } from '@/composables/goBackOrHome'
import { useLoad } from '@/composables/useLoad'
import { usePoll } from '@/composables/usePoll'
import { ask, showToast } from '@/platform/dialogs'
import { events, useEvent } from '@/platform/events'
import { queryText, usePage, type Query } from '@/platform/pages'
import { voiceDetailEvents } from '@/utils/customerEvents'
import { uniqueTexts } from './utils/promptSources'
import { readTemplateLists } from './utils/templateList'

/**
 * Merges this event into the platform's event types, so that emitting and listening are checked
 * against the payload.
 */
declare module '@/platform/events' {
  interface Events {
    [voiceDetailEvents.checkTemplate]: {
      type: string
      data: SummaryTemplate[]
      source: string
      /** The record that they were chosen for. */
      bizId?: string
    }
  }
}

/**
 * Serves both as the initial values and as the list of keys that are copied from the query.
 */
const noParams = { bizId: '', bizType: '', dataSource: '', source: '', type: '', isCenter: '', sceneCode: '' }

export function useTemplateCentre() {
  const pageParams = reactive({ ...noParams })
  const activeFilter = ref('')
  const selectedTemplateIds = ref<string[]>([])
  /** Chosen by the opener, for example to run them again. */
  let preselectedIds: string[] = []
  /** Templates of every category seen, as a choice may span several. */
  const known = reactive(new Map<string, SummaryTemplate>())
  // Any type other than 1 or 2, including an empty one, allows a single choice.
  const isSingleSelectMode = computed(() => !['1', '2'].includes(pageParams.type))
  /** The category of the lists on show. */
  let shownFilter = ''
  // Set by `fetchTemplates` right before each refresh, as the loader takes no arguments.
  let isSilent = false

  const lists = useLoad(
    async () => {
      const { bizId, bizType, type, dataSource, sceneCode } = pageParams
      // Read once and returned with the lists, because the active filter may change while the
      // request is under way.
      const level1Type = activeFilter.value
      const { data } = await fetchTemplateList(
        {
          level1Type,
          // Types 3 and 4 choose for a live reception.
          dataSource: dataSource || (['3', '4'].includes(type) ? 'logic' : ''),
          bizId,
          ...(type === '2' && bizType === '7' && { bizType: 7 }),
        },
        isSilent ? { isShowToast: 'none' } : undefined,
      )
      return { ...readTemplateLists(data, sceneCode), level1Type }
    },
    {
      fallbackError: '获取模板数据失败',
      // Templates are added or replaced but not removed here, so a choice made in another category
      // can still be resolved. The keys are strings, like the selected ids.
      onLoaded({ customTemplateList, generalTemplateList, level1Type }) {
        shownFilter = level1Type
        for (const one of [...customTemplateList, ...generalTemplateList]) known.set(String(one.id), one)
      },
    },
  )

  const poll = usePoll(() => fetchTemplates({ silentError: true }), 5000)
  function syncTemplateStatusPolling() {
    const all = [...(lists.data?.customTemplateList ?? []), ...(lists.data?.generalTemplateList ?? [])]
    const isValidating = all.some(({ draftStatus }) => Number(draftStatus) === TemplateDraftStatus.validating)
    // A refused load stops the polling even if the last lists still contain a template being
    // validated.
    if (isValidating && !lists.isRefused) poll.start()
    else poll.stop()
  }
  watch(() => lists.data, syncTemplateStatusPolling)

  async function fetchTemplates({ silentError = false } = {}): Promise<void> {
    isSilent = silentError
    if (await lists.refresh()) {
      // The chosen category may have vanished, for example with its last template. The page then
      // falls back to the empty filter, which must be among the options, or this would fetch
      // without end.
      if (!lists.data!.filterOptions.some(({ value }) => value === activeFilter.value))
        return chooseFilter('')
    } else if (lists.error) {
      // The lists on show still belong to the previous category, so the filter goes back to match
      // them.
      activeFilter.value = shownFilter
      if (!silentError) showToast({ title: lists.error, unlessOnPage: true })
    }
    // The watcher alone is not enough: a failed load may leave the data unchanged, yet polling
    // must be decided again.
    syncTemplateStatusPolling()
  }

  // The user may have left the editor or the effect check before the response.
  const { shown } = usePage()
  useEvent('templatesChanged', () => shown.value && void fetchTemplates({ silentError: true }))

  function chooseFilter(value: string) {
    activeFilter.value = value
    return fetchTemplates()
  }

  function setupPageParams(query: Query) {
    for (const key of Object.keys(noParams) as (keyof typeof noParams)[])
      pageParams[key] = queryText(query, key)
    const ids = uniqueTexts(queryText(query, 'selectedIds').split(','))
    // The parameters must be copied before this, as the selection mode is computed from the type.
    // With selected ids `1,2`, type 3 keeps just `1`.
    preselectedIds = isSingleSelectMode.value ? ids.slice(0, 1) : ids
    selectedTemplateIds.value = preselectedIds
  }

  /** A template that was already run on the record can't be chosen, except one that the opener had chosen. */
  const isDisabled = ({ id, isUse }: SummaryTemplate) =>
    Boolean(isUse) && !preselectedIds.includes(String(id))
  const isSelected = ({ id }: SummaryTemplate) => selectedTemplateIds.value.includes(String(id))
  function unselect({ id }: SummaryTemplate) {
    selectedTemplateIds.value = selectedTemplateIds.value.filter(other => other !== String(id))
  }
  function toggle(template: SummaryTemplate) {
    if (!template.id) return
    // Comes before the check for disabled templates, so a choice that was run in the meantime can
    // still be removed.
    if (isSelected(template)) return unselect(template)
    if (isDisabled(template)) return showToast('该模板已经分析过了，删除后可再次分析')
    // In single mode the new choice replaces the old one.
    const others = isSingleSelectMode.value ? [] : selectedTemplateIds.value
    selectedTemplateIds.value = [...others, String(template.id)]
  }
  // Keeps the order of choosing. Ids whose template has not been loaded yet are skipped, so a
  // preselection appears here only after a fetch.
  const chosen = computed(() => selectedTemplateIds.value.flatMap(id => known.get(id) ?? []))

  let isHandedBack = false
  async function handBack(data: SummaryTemplate[]) {
    if (isHandedBack) return
    // Set before the await, so a second tap during the navigation does nothing. It is not reset:
    // one instance hands back once.
    isHandedBack = true
    // The event is sent after the navigation has finished, so the opener gets it once the user is
    // back.
    await goBackOrHome()
    const { type, source, bizId } = pageParams
    events.emit(voiceDetailEvents.checkTemplate, { type, data, source, bizId })
  }

  async function confirmDeleteTemplate(template: SummaryTemplate) {
    const isDeleted = await ask({
      title: '删除模板',
      content: `确定删除「${template.templateName ?? ''}」？删除后无法恢复。`,
      confirmText: '删除',
      danger: true,
      onConfirm: () => deleteTemplate(template.id),
    })
    if (!isDeleted) return
    // The deleted template stays in `known`, so without this it would remain part of the choice.
    unselect(template)
    await fetchTemplates()
    showToast('删除成功')
  }

  // Wrapping in `reactive` unwraps the refs, so callers read `centre.chosen` without `.value`.
  return reactive({
    pageParams,
    activeFilter,
    isSingleSelectMode,
    lists,
    chosen,
    setupPageParams,
    fetchTemplates,
    chooseFilter,
    isDisabled,
    isSelected,
    toggle,
    handBack,
    confirmDeleteTemplate,
  })
}
