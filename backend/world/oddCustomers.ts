import type { CustomerSketch } from './customers'
import { dayAt } from './time'

const mine = { consultantId: '9001', gender: 1 } as const

/**
 * Customers whose data is as untidy as in any real project. They have ids from 90001 on, in this order, so add at the
 * end. The project's other random records are drawn without them.
 */
export const oddCustomers: Record<string, CustomerSketch[]> = {
  '1101': [
    // "其他" stands under several branches of a tree.
    {
      ...mine,
      name: '章之恒',
      phone: '13606512208',
      createTime: dayAt(-33, '10:20'),
      intentLevel: 'C',
      profile: { live_area: '近郊/其他', know_way: '线下/其他', house_type: '三房' },
      visits: [
        {
          startTime: dayAt(-33, '10:20'),
          talk: 'first-visit',
          answers: {
            353: { value: '绍兴/其他', valueId: '23' },
            354: { value: '杭州/其他,绍兴/越城区', valueId: '13,22' },
          },
        },
      ],
    },
    // Answers without the ids of their options, as some forms send them.
    {
      ...mine,
      name: '蒋书宁',
      phone: '15067193314',
      gender: 2,
      createTime: dayAt(-34, '14:05'),
      intentLevel: 'B',
      profile: { amenities: '公园、离娘家近', house_type: '三房' },
      visits: [
        {
          startTime: dayAt(-34, '14:05'),
          talk: 'first-visit',
          answers: {
            353: { value: '杭州/西湖区', valueId: '' },
            354: { value: '杭州/滨江区,绍兴/柯桥区', valueId: '' },
          },
        },
      ],
    },
    // Names of options within typed texts, and the other way round.
    {
      ...mine,
      name: '闻人晏',
      phone: '13958037746',
      createTime: dayAt(-36, '11:15'),
      intentLevel: 'B',
      profile: {
        origin: '其他-外地',
        amenities: '公园、物业，学区',
        note: '周末只有下午有空',
        price_note: '首付要等年终奖',
      },
      visits: [{ startTime: dayAt(-36, '11:15'), talk: 'first-visit' }],
    },
    // Options with a comma in their names, and a range where one number is asked for.
    {
      ...mine,
      name: '喻清',
      phone: '18768115520',
      gender: 2,
      createTime: dayAt(-37, '15:40'),
      intentLevel: 'C',
      profile: { origin: '浙江省内', amenities: '医院,药店、菜场,超市', down_payment: '100～150' },
      visits: [{ startTime: dayAt(-37, '15:40'), talk: 'first-visit' }],
    },
    // The same number as 林晓, his wife.
    {
      ...mine,
      name: '周先生',
      phone: '13812346620',
      createTime: dayAt(-38, '09:50'),
      intentLevel: 'B',
      profile: { know_way: '朋友介绍' },
    },
    // Helped by somebody who has left, and by somebody who is a manager now.
    {
      ...mine,
      name: '卫明朗',
      phone: '13735582019',
      createTime: dayAt(-39, '10:30'),
      intentLevel: 'B',
      profile: { purpose: '改善置换' },
      visits: [{ startTime: dayAt(-39, '10:30'), talk: 'first-visit', helperIds: ['9007', '9020', '9014'] }],
    },
    // `oddRecordings.ts` binds a recording to each of his visits.
    {
      ...mine,
      name: '柏舟',
      phone: '15868170093',
      createTime: dayAt(-72, '14:20'),
      intentLevel: 'D',
      visits: [
        { startTime: dayAt(-72, '14:20'), state: 'NO_AUDIO', noAudioReason: 'NO_OPEN' },
        {
          startTime: dayAt(-40, '16:00'),
          state: 'NO_AUDIO',
          special: 1,
          specialReason: '老客户',
          visitType: '1',
        },
      ],
    },
    // Two who came together and are in one recording.
    {
      ...mine,
      name: '甘棠',
      phone: '13516712245',
      gender: 2,
      createTime: dayAt(-41, '10:00'),
      intentLevel: 'B',
      visits: [{ startTime: dayAt(-41, '10:00'), talk: 'first-visit' }],
    },
    {
      ...mine,
      name: '甘泽',
      phone: '13516712246',
      createTime: dayAt(-41, '10:00'),
      intentLevel: 'C',
      visits: [{ startTime: dayAt(-41, '10:00'), state: 'NO_AUDIO', noAudioReason: 'RECEPTION_CONFLICT' }],
    },
    // Both talk at the same time.
    {
      ...mine,
      name: '俞伯言',
      phone: '17764528831',
      createTime: dayAt(-42, '13:30'),
      intentLevel: 'C',
      visits: [{ startTime: dayAt(-42, '13:30'), talk: 'price-talk', recording: { hasCrosstalk: true } }],
    },
  ],
  '1102': [
    {
      name: '程若水',
      phone: '13656710528',
      gender: 2,
      consultantId: '9032',
      createTime: dayAt(-33, '10:40'),
      intentLevel: 'B',
      profile: { amenities: '医院,药店、公园', house_type: '三房' },
      visits: [{ startTime: dayAt(-33, '10:40'), talk: 'first-visit' }],
      sales: {
        knowWayId: '6214',
        tags: { 6311: 0, 6321: 0, 6331: 2 },
        fields: { source: '69022', 6863: '69022', 6864: '医院,药店,公园' },
      },
    },
    // An agent has reported her although she is on file.
    {
      name: '董知夏',
      phone: '13588264417',
      gender: 2,
      consultantId: '9032',
      createTime: dayAt(-35, '15:10'),
      intentLevel: 'A',
      profile: { house_type: '四房' },
      visits: [{ startTime: dayAt(-35, '15:10'), talk: 'first-visit' }],
      sales: { knowWayId: '6211', tags: { 6312: 0, 6313: 0, 6322: 0 } },
    },
  ],
}
