/*
 * Checks the camera selection, the video address and the role decision with input that is
 * incomplete or awkward: null entries in lists, a title full of URL signs, and roles that
 * disagree.
 */
import { expect, it } from 'vitest'
import type { FlowField } from '@/api/flow'
import { inspectionFields, operatorType, videoPath } from './rules'

it('keeps only inspection points, and only the fields that have one', () => {
  const point = (deviceId: string, ...devicePurpose: string[]) => ({
    deviceId,
    deviceName: '',
    devicePurpose,
  })
  // A list of points may hold null or be null itself; neither may stop the search through the
  // other devices.
  const devices = [
    [null, point('a', 'COUNT', 'INSPECTION'), point('b', 'COUNT')],
    null,
    [point('c', 'INSPECTION')],
  ]
  const fields = inspectionFields([
    null,
    { fieldId: '1', fieldName: '', deviceList: null },
    { fieldId: '2', fieldName: '', deviceList: [{ relevanceVos: [point('d', 'COUNT')] }] },
    { fieldId: '3', fieldName: '', deviceList: [null, ...devices.map(relevanceVos => ({ relevanceVos }))] },
  ] as FlowField[])
  // Field 1 has no devices and field 2 only a COUNT point, so both go. In field 3, a stays because
  // one of its two purposes is INSPECTION, b goes, and c follows from a later device.
  expect(fields).toMatchObject([{ fieldId: '3', relevanceVos: [{ deviceId: 'a' }, { deviceId: 'c' }] }])
})

it('lets no name cut the video address or replace its type', () => {
  // Unescaped, & would start a second `type` and # would cut off the rest.
  const title = 'A&type=x#1(售楼处)'
  const { searchParams } = new URL(videoPath({ fieldId: '3', title }, 'secret'), 'https://app.test')
  // Comparing the pairs as a list also catches a doubled parameter or a changed order, which a
  // lookup by name would miss.
  expect([...searchParams]).toEqual(
    Object.entries({
      fieldId: '3',
      deviceId: '',
      startTime: '',
      endTime: '',
      type: 'flowH5',
      voraneapp_token: 'secret',
      title,
    }),
  )
})

// An administrator's role counts from either side, a consultant's only from the project: the last
// row has it on the tenant and gets undefined.
it.each([
  ['counselor', 'weakAdmin', 0],
  ['market', undefined, 0],
  ['consultant', undefined, 1],
  ['counselor', 'consultant', undefined],
])('project role %s with tenant role %s enters visits as type %s', (project, tenant, type) =>
  expect(operatorType({ estateRole: { roleCode: project }, tenantRole: { roleCode: tenant } })).toBe(type),
)
