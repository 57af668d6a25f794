import type { CustomField, CustomFieldGroup } from '@/qvapp-vrz/components/customFromItem/fields'
import type { CustomerTagGroup, TreeNode } from '@/qvapp-vrz/util/api/records'

const options = (texts: string) =>
  texts.split(' ').map((fieldValue, at) => ({ fieldValue, fieldKey: at + 1 }))

const field = (fieldFormat: number | string, fieldName: string, more: CustomField = {}): CustomField => ({
  fieldId: fieldName,
  fieldFormat,
  fieldName,
  fieldValue: '',
  enableEdit: true,
  ...more,
})

const cascade = (name: string, texts: string) => ({
  name,
  children: texts.split(' ').map(text => ({ fieldId: `id-${text}`, fieldName: text, fieldValue: text })),
})

/** One field of every kind, and one of a kind that the form does not know. */
export const sampleForm = (knowWays: TreeNode[], tags: CustomerTagGroup[]): CustomFieldGroup[] => [
  {
    name: '基础信息',
    data: [
      field(1, '客户姓名', { colName: 'name', required: 1 }),
      field(30, '手机号', { colName: 'phone', required: 1 }),
      field(31, '性别', { colName: 'gender', fieldValues: options('男 女') }),
      field(35, '证件类型', {
        colName: 'cardType',
        fieldValue: '身份证',
        fieldValues: options('身份证 中国护照 香港身份证'),
      }),
      field(99, '未知字段'),
      field(22, '认知途径', { colName: 'knowWay', fieldValues: knowWays }),
      field(1, '来源', { colName: 'channel', fieldValue: '案场自访', enableEdit: false }),
    ],
  },
  {
    name: '意向信息',
    data: [
      field(5, '意向等级', { fieldValues: options('A级 B级 C级 D级 E级') }),
      field(6, '意向户型', { fieldValue: '三房,四房', fieldValues: options('两房 三房 四房 叠墅') }),
      field(21, '居住区域', {
        fieldValues: [cascade('主城', '西湖区 拱墅区 上城区'), cascade('近郊', '余杭区 萧山区')],
      }),
      field(3, '首付预算(万)'),
      field(4, '期望入住'),
      field(20, '标签', { colName: 'tag', fieldValue: [], fieldValues: tags }),
      field(2, '补充说明'),
    ],
  },
  {
    name: '企业信息',
    data: [
      field(1, '企业名称', { colName: 'enterpriseName' }),
      field(1, '信用代码', { colName: 'enterpriseCode' }),
    ],
  },
  {
    name: '跟进信息',
    data: [
      field(32, '跟进方式', { fieldValues: options('来电 去电 微信 拜访') }),
      field('33', '跟进内容'),
      field(34, '下次跟进', { timeType: 1 }),
    ],
  },
  { name: '备注', smallTitle: true, data: [field(2, '备注', { blockLayout: true, maxLength: 200 })] },
]

/** Sixty fields, for measuring a keystroke. */
export const longForm = (knowWays: TreeNode[], tags: CustomerTagGroup[]) =>
  [0, 1, 2, 3].flatMap(() => sampleForm(knowWays, tags).slice(0, 3))
