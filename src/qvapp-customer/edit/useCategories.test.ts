/*
 * Checks that a tap made before the classes have arrived outlives the later `chooseFirst`, which
 * fills in only an empty choice. "recent" can be chosen with no class loaded.
 */
import { ref } from 'vue'
import { expect, it } from 'vitest'
import { mountSetup } from '@/qv-base/testing/mount'
import { useCategories, type EditedClass } from './useCategories'

it('keeps the category that was tapped while the classes were loading', () => {
  const classes = ref<EditedClass[]>([])
  const { result: categories } = mountSetup(() => useCategories(classes, ref('')))
  void categories.choose('recent')
  classes.value = [{ classId: '1', className: '基础信息', conditions: [] }]
  categories.chooseFirst()
  expect(categories.filterConditionId.value).toBe('recent')
})
