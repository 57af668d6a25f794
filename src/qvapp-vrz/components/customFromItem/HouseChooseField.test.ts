/*
 * Opens the house chooser with a house already selected, searches for it against a stubbed answer,
 * and expects the result to be ticked. The stored id is '1101' and the found one 1101, so a strict
 * comparison of the two would miss the match.
 */
import { expect, it } from 'vitest'
import { reactive } from 'vue'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import HouseChooseField from './HouseChooseField.vue'

it('ticks a house that was filled in before, though the search has its id as a number', async () => {
  const houseName = '3号楼-1101'
  answerWith({ '/house-name-page-search': { data: [{ houseId: 1101, houseName }], totalPages: 1 } })
  const field = reactive({
    fieldName: '认筹房源',
    enableEdit: true,
    fieldValue: houseName,
    selectedHouses: [{ houseId: '1101', houseName }],
  })
  const { root, tap } = mount(HouseChooseField, { filedInfo: field as never })
  await tap('认筹房源')
  await expect.poll(() => root.querySelector('input')).toBeTruthy()
  await typeInto(root.querySelector('input'), '1101')
  // requestSubmit fires the submit event that a handler listens to; submit() would skip it.
  root.querySelector('form')!.requestSubmit()
  await expect.poll(() => root.querySelector('.house')?.getAttribute('aria-checked')).toBe('true')
})
