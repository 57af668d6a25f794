/*
 * Builds lists of customer sketches, keyed by project id, once when the module loads. Most are
 * written out in full, while `ofEveryKind` expands short rows, whose place sets gender and
 * creation day: index 0 gives gender 2 and day -53, index 13 gives gender 1 and day -66. The rows
 * with a visit on day -54 therefore have to stay at index 1. A row's own fields win over the
 * defaults, and `sales` is merged separately, so a row that gives only `otherPhones` keeps its
 * channel and tags. `buysWith` names another customer of the same list, so both names must change
 * together.
 */
import type { CustomerSketch } from './customers'
import { todo } from './stories'
import { dayAt } from './time'

/**
 * Spread first in a sketch, so fields after it win: a woman's sketch sets `gender: 2` and keeps
 * the consultant. Placed after them, it would turn her back to 1. `as const` keeps the gender as
 * the literal 1 instead of widening it to number. Sketches of customers who belong to somebody
 * else leave this out and name their consultant themselves, or name none.
 */
const mine = { consultantId: '9001', gender: 1 } as const

/** One customer of each kind, on whom `tests/edits` tries the main tasks: name, phone, consultant, and more. */
const ofEveryKind = (
  rows: readonly (readonly [name: string, phone: string, consultantId: string, more?: CustomerSketch])[],
): CustomerSketch[] =>
  rows.map(([name, phone, consultantId, { sales, ...more } = {}], at) => ({
    name,
    phone,
    consultantId,
    gender: at % 2 ? 1 : 2,
    createTime: dayAt(-53 - at, '10:30'),
    intentLevel: 'B',
    profile: { focus: '采光、物业', house_type: '三房', note: `周末联系${name}` },
    ...more,
    sales: {
      channelId: '6101',
      knowWayId: '6251',
      tags: { 6313: 0, 6322: 2 },
      hiddenPhone: phone.includes('*'),
      otherPhones: [],
      toAssign: false,
      ...sales,
    },
  }))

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
    // Two people of one name, who came on the same morning.
    {
      ...mine,
      name: '许梦瑶',
      phone: '13567110021',
      gender: 2,
      createTime: dayAt(-44, '10:10'),
      intentLevel: 'B',
      visits: [{ startTime: dayAt(-44, '10:10'), talk: 'first-visit' }],
    },
    {
      ...mine,
      name: '许梦瑶',
      phone: '13567118854',
      gender: 2,
      createTime: dayAt(-44, '11:05'),
      intentLevel: 'C',
      visits: [{ startTime: dayAt(-44, '11:05'), talk: 'first-visit' }],
    },
    // Came seven times.
    {
      ...mine,
      name: '裴照',
      phone: '13758201147',
      createTime: dayAt(-160, '10:00'),
      intentLevel: 'A',
      serviceScore: 86,
      visits: [-160, -141, -120, -98, -80, -63, -46].map((offset, at) => ({
        startTime: dayAt(offset, `${10 + at}:00`),
        talk: (['first-visit', 'second-visit', 'price-talk'] as const)[Math.min(at, 2)],
      })),
    },
    // One reminder is done, the next one is due.
    {
      ...mine,
      name: '左棠',
      phone: '15158102236',
      gender: 2,
      createTime: dayAt(-47, '15:00'),
      intentLevel: 'B',
      todos: [
        { ...todo('31901', 'memo_reminder', '寄送户型图'), status: 1 },
        todo('31902', 'memo_reminder', '回复贷款额度'),
      ],
      visits: [{ startTime: dayAt(-47, '15:00'), talk: 'first-visit' }],
    },
    // Of a consultant who has left.
    {
      name: '苗知秋',
      phone: '13616510934',
      gender: 2,
      consultantId: '9063',
      createTime: dayAt(-26, '10:30'),
      intentLevel: 'A',
      dealStatus: 3,
      reserveTime: dayAt(-14, '11:00'),
      subscribeTime: dayAt(-12, '15:00'),
      signTime: dayAt(-10, '16:20'),
      visits: [
        { startTime: dayAt(-26, '10:30'), talk: 'first-visit' },
        { startTime: dayAt(-12, '14:10'), talk: 'second-visit' },
      ],
    },
    {
      name: '阮青',
      phone: '15990118472',
      gender: 2,
      consultantId: '9063',
      createTime: dayAt(-13, '14:20'),
      intentLevel: 'B',
      visits: [{ startTime: dayAt(-13, '14:20'), talk: 'first-visit' }],
    },
    {
      name: '项南',
      phone: '13486177025',
      gender: 1,
      consultantId: '9063',
      createTime: dayAt(-11, '09:40'),
      intentLevel: 'C',
      visits: [{ startTime: dayAt(-11, '09:40'), talk: 'first-visit' }],
    },
    {
      ...mine,
      name: '小鹿妈妈😊👩‍👧',
      phone: '13735890126',
      gender: 2,
      createTime: dayAt(-48, '11:20'),
      intentLevel: 'C',
      profile: { know_way: '小红书' },
      visits: [{ startTime: dayAt(-48, '11:20'), talk: 'first-visit' }],
    },
    // On file since last year.
    {
      ...mine,
      name: '费明哲',
      phone: '13905717730',
      createTime: dayAt(-430, '10:00'),
      intentLevel: 'C',
      profile: { birthday: '1985-06-18', purpose: '改善置换' },
      visits: [
        { startTime: dayAt(-430, '10:00'), talk: 'first-visit' },
        { startTime: dayAt(-410, '14:00'), talk: 'second-visit' },
      ],
    },
    // Known by the ends of the number.
    {
      ...mine,
      name: '樊一诺',
      phone: '138****5678',
      gender: 2,
      createTime: dayAt(-49, '10:15'),
      intentLevel: 'B',
      profile: { know_way: '渠道带看' },
    },
    // A description pasted from a text document, and one with signs that mean something in HTML.
    {
      ...mine,
      name: '单衡',
      phone: '13675891047',
      createTime: dayAt(-50, '14:30'),
      intentLevel: 'B',
      describe: '夫妻同来，看重采光和楼间距。\u000b周末再带父母来看样板间。',
      visits: [{ startTime: dayAt(-50, '14:30'), talk: 'first-visit' }],
    },
    {
      ...mine,
      name: '曲筱',
      phone: '15355042268',
      gender: 2,
      createTime: dayAt(-51, '15:20'),
      intentLevel: 'A',
      describe: '总价<500万，离地铁近，楼层不要太低，面积>100㎡',
      visits: [{ startTime: dayAt(-51, '15:20'), talk: 'first-visit' }],
    },
    {
      ...mine,
      name: 'Lily Zhang',
      phone: '18658120093',
      gender: 2,
      createTime: dayAt(-52, '11:00'),
      intentLevel: 'C',
      visits: [{ startTime: dayAt(-52, '11:00'), talk: 'first-visit' }],
    },
    ...ofEveryKind([
      ['凌云舒', '13588210461', '9011'],
      ['晁静', '15158114470', '9011', { visits: [{ startTime: dayAt(-54, '10:30'), talk: 'first-visit' }] }],
      ['褚怀瑾', '13906520183', '9013'],
      ['晏归', '13757102946', ''],
      ['娄知行', '18668120357', '9011'],
      ['娄知远', '18668120358', '9011', { buysWith: '娄知行' }],
      ['芮青', '15868110724', ''],
      ['芮安', '15868110725', '', { buysWith: '芮青' }],
      ['霍亦舟', '137****6120', '9011'],
      ['檀溪', '20000001766724518', '9011'],
      ['容与', '91345678', '9011', { areaCode: '00852' }],
      ['詹沐', '912345678', '9011', { areaCode: '00886' }],
      ['戚朗', '81234567', '9011', { areaCode: '0065' }],
      ['尚可', '13616541908', '9011', { sales: { otherPhones: ['0085262340817'] } }],
      ['穆小满', '', '9011'],
    ]),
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
    // The customers of two new teams, from every source.
    ...(
      [
        ['邹平', '13606815520', 1, '9064', 3, '6101'],
        ['戴晓岚', '15868423317', 2, '9064', 5, '6103'],
        ['钱如意', '13777310098', 2, '9064', 8, '6105'],
        ['蓝田', '17788554021', 1, '9064', 11, '6102'],
        ['丛珊', '13958290441', 2, '9065', 4, '6101'],
        ['宗毅', '15067240083', 1, '9065', 6, '6103'],
        ['申屠明', '13588117246', 1, '9065', 9, '6104'],
      ] as const
    ).map(([name, phone, gender, consultantId, days, channelId], at): CustomerSketch => ({
      name,
      phone,
      gender,
      consultantId,
      createTime: dayAt(-days, '10:30'),
      intentLevel: 'ABC'[at % 3],
      visits: at % 3 ? [{ startTime: dayAt(-days, '10:30'), talk: 'first-visit' }] : [],
      sales: { channelId },
    })),
    // Bought a parking space, and a shop.
    {
      name: '耿乐',
      phone: '13605718826',
      gender: 1,
      consultantId: '9032',
      createTime: dayAt(-40, '14:00'),
      intentLevel: 'A',
      dealStatus: 3,
      reserveTime: dayAt(-21, '10:00'),
      subscribeTime: dayAt(-20, '10:00'),
      signTime: dayAt(-18, '15:00'),
      bought: 'KIND_CARPORT',
      visits: [{ startTime: dayAt(-40, '14:00'), talk: 'first-visit' }],
    },
    {
      name: '米沛',
      phone: '13757193308',
      gender: 2,
      consultantId: '9032',
      createTime: dayAt(-45, '16:00'),
      intentLevel: 'A',
      dealStatus: 3,
      reserveTime: dayAt(-24, '10:00'),
      subscribeTime: dayAt(-22, '10:00'),
      signTime: dayAt(-19, '11:00'),
      bought: 'KIND_COMMERCIAL',
      visits: [{ startTime: dayAt(-45, '16:00'), talk: 'first-visit' }],
    },
    {
      name: '梁予',
      phone: '138****5678',
      gender: 1,
      consultantId: '9032',
      createTime: dayAt(-46, '10:30'),
      intentLevel: 'B',
    },
    // In the dustbin, and in the public pool.
    {
      name: '尹千寻',
      phone: '13588170264',
      gender: 2,
      consultantId: '9032',
      createTime: dayAt(-90, '10:00'),
      valid: 0,
      invalidReason: '暂无购买计划',
      visits: [{ startTime: dayAt(-90, '10:00'), talk: 'first-visit' }],
    },
    {
      name: '阎一川',
      phone: '15988430716',
      gender: 1,
      createTime: dayAt(-95, '15:00'),
      intentLevel: 'C',
      visits: [{ startTime: dayAt(-95, '15:00'), talk: 'first-visit' }],
      sales: { toAssign: false },
    },
    ...ofEveryKind([
      ['洛宁', '13588317502', '9064'],
      ['阳朔', '15158225581', '9064', { visits: [{ startTime: dayAt(-54, '10:30'), talk: 'first-visit' }] }],
      ['巫山月', '13906631294', '9065'],
      ['荆溪', '13757213057', ''],
      ['沃野', '18668231468', '9064'],
      ['沃若', '18668231469', '9064', { buysWith: '沃野' }],
      ['边城', '15868221835', ''],
      ['边月', '15868221836', '', { buysWith: '边城' }],
      ['薄言', '137****7231', '9064'],
      ['虞山', '20000001766735629', '9064'],
      ['封岚', '92456789', '9064', { areaCode: '00852' }],
      ['居然', '923456789', '9064', { areaCode: '00886' }],
      ['敖丽', '82345678', '9064', { areaCode: '0065' }],
      ['郁离', '13616652019', '9064', { sales: { otherPhones: ['0085263451928'] } }],
      ['随安', '', '9064'],
    ]),
  ],
  // The project that opened last.
  '1104': [
    ['柯以诺', '13968110274', 1, 2],
    ['简宁', '15088613390', 2, 5],
    ['童书瑶', '13516880147', 2, 9],
  ].map(([name, phone, gender, days]): CustomerSketch => ({
    name: String(name),
    phone: String(phone),
    gender: gender as 1 | 2,
    consultantId: '9062',
    createTime: dayAt(-days, '10:30'),
    intentLevel: 'B',
    visits: [{ startTime: dayAt(-days, '10:30'), talk: 'first-visit' }],
  })),
}
