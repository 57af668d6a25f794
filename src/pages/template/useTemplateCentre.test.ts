/*
 * Loads two templates that were both analysed already, with the first preselected by the opener,
 * and toggles them. The first can be removed and chosen again, while the second is refused with a
 * toast. Type 1 allows several choices, so single selection cannot be the cause of the refusal.
 */
import { expect, it, onTestFinished } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { mountSetup } from '@/qv-base/testing/mount'
import { useTemplateCentre } from './useTemplateCentre'

it('lets the user choose an analysed template again only if the opener had chosen it', async () => {
  const template = (id: string) => ({ id, templateName: `模板${id}`, isUse: true })
  const list = [template('1'), template('2')]
  const backend = useBackend({
    'GET /template-center/api/template/list': { data: { generalTemplateList: list } },
  })
  onTestFinished(backend.end)
  const { result: centre } = mountSetup(useTemplateCentre)
  centre.setupPageParams({ type: '1', bizId: '7', selectedIds: '1' })
  await centre.fetchTemplates()

  centre.toggle(list[0])
  expect(centre.chosen).toEqual([])
  centre.toggle(list[0])
  centre.toggle(list[1])
  expect(centre.chosen.map(({ id }) => id)).toEqual(['1'])
  expect(backend.toasts).toEqual(['该模板已经分析过了，删除后可再次分析'])
})
