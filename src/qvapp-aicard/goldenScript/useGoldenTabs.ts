/*
 * Loads the type and scene tabs and holds the chosen value of each row, which the square sends as
 * filters, so the tabs have to be loaded before its first list.
 */
import { reactive } from 'vue'
import { reportError } from '@/platform/log'
import { listOf } from '@/qv-base/http/dataOf'
import { getGoldenTabConfig, type CodeName } from './api/goldenQuotes'

export const toChoices = (list: CodeName[] | null | undefined) =>
  listOf(list).map(({ code, codeName }) => ({ label: codeName, value: code }))

export function useGoldenTabs() {
  const tabs = reactive({
    types: toChoices([]),
    scenes: toChoices([]),
    goldenTabValue: null as string | null,
    sceneTabValue: null as string | null,
  })

  async function getGoldenSquareTab() {
    try {
      const { data } = await getGoldenTabConfig()
      tabs.types = toChoices(data?.typeList)
      tabs.scenes = toChoices(data?.sceneList)
      // The first tab is chosen; an empty row gives null.
      tabs.goldenTabValue = tabs.types[0]?.value ?? null
      tabs.sceneTabValue = tabs.scenes[0]?.value ?? null
    } catch (error) {
      // Not thrown on, so the square still loads its list with the values it has.
      reportError('golden quote tabs', error)
    }
  }
  return { tabs, getGoldenSquareTab }
}
