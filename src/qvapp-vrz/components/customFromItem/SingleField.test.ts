/*
 * Types into a mounted company code input and compares what the record keeps.
 */
import { expect, it } from 'vitest'
import { reactive } from 'vue'
import { mount, typeInto } from '@/qv-base/testing/mount'
import SingleField from './SingleField.vue'

// Pasted spaces go and letters become capitals before the cut to 18. A 19th character typed into a
// full code is refused whole, because cutting would lose the last one instead.
it.each([
  ['', '9133 0106 ma2h 1qk7 3xyz', '91330106MA2H1QK73X'],
  ['91330106MA2H1QK73X', '913930106MA2H1QK73X', '91330106MA2H1QK73X'],
  // Other forms store longer ones.
  ['91330106MA2H1QK73XYZ', '91330106MA2H1QK73XY', '91330106MA2H1QK73XY'],
])('takes a company code of 18 characters, or one that gets shorter: "%s", then "%s"', async (...texts) => {
  const [fieldValue, typed, kept] = texts
  const field = reactive({ colName: 'enterpriseCode', enableEdit: true, fieldValue })
  const { root } = mount(SingleField, { filedInfo: field })
  await typeInto(root.querySelector('input')!, typed)
  expect(field.fieldValue).toBe(kept)
})
