import { createApp } from 'vue'
import { expect, it } from 'vitest'
import { pageKey } from '@/platform/pages/hooks'
import { makePage } from '@/platform/pages/stack'
import { useBackend } from '@/qv-base/testing/backend'
import { useTemplateCentre } from './useTemplateCentre'

it('lets the user choose an analysed template again only if the opener had chosen it', async () => {
  const template = (id: string) => ({ id, templateName: `模板${id}`, isUse: true })
  const list = [template('1'), template('2')]
  const backend = useBackend({
    'GET /template-center/api/template/list': { data: { generalTemplateList: list } },
  })
  let centre!: ReturnType<typeof useTemplateCentre>
  const app = createApp({ setup: () => ((centre = useTemplateCentre()), () => null) })
  app.provide(pageKey, makePage('')).mount(document.createElement('div'))
  centre.setupPageParams({ type: '1', bizId: '7', selectedIds: '1' })
  await centre.fetchTemplates()

  centre.toggle(list[0])
  expect(centre.chosen).toEqual([])
  centre.toggle(list[0])
  centre.toggle(list[1])
  expect(centre.chosen.map(({ id }) => id)).toEqual(['1'])
  expect(backend.toasts).toEqual(['该模板已经分析过了，删除后可再次分析'])
  app.unmount()
  backend.end()
})
