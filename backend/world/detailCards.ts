/*
 * Serves the fixed cards of two customer scenes and the toolbar rows of one project. `ofScene`
 * lists a scene's cards without regard to the customer, and `isSeen` settles for one customer
 * whether a card applies. Both read the same table, so a card and its rule stand together.
 */
import type { DetailCardCfg } from '../../src/api/detailCardApi'
import type { Customer } from './customers'

type Card = DetailCardCfg & { cardId: string; seenFor?(customer: Customer): boolean }

/**
 * The braces are literal text: nothing here fills them in, so every card with `customParams` hands
 * out the same string.
 */
const ids = JSON.stringify({ thirdCusId: '{cfg_thirdCusId}', vorId: '{cfg_vorId}' })

/** Cards of the customer's page, by scene; `seenFor` decides where the server is asked. */
const cards: Record<string, Card[]> = {
  cus_detail_card: [
    {
      id: '41',
      cardId: 'vrz_cus_trajectory',
      cardName: '客户旅程',
      showType: 2,
      sort: 1,
      customParams: ids,
      seenFor: customer => customer.visitCount > 0,
    },
    {
      id: '42',
      cardId: 'vrz_cus_transaction',
      cardName: '成交信息',
      showType: 2,
      sort: 2,
      customParams: ids,
      seenFor: customer => customer.dealStatus > 0,
    },
    {
      id: '43',
      cardId: 'vrz_cus_payment_collection',
      cardName: '回款情况',
      showType: 2,
      sort: 3,
      customParams: ids,
      // At a `dealStatus` of 1 the transaction card above is seen but this one is not; at 2 both
      // are.
      seenFor: customer => customer.dealStatus > 1,
    },
  ],
  cus_detail_bottom: [
    {
      id: '51',
      cardId: 'qv-cus-click-call-phone',
      cardName: '拨打电话',
      icon: 'i-hlv-phone',
      showType: 1,
      sort: 1,
    },
    {
      id: '52',
      cardId: 'qv-cus-predict',
      cardName: '客户预测',
      icon: 'target',
      showType: 2,
      sort: 2,
      customParams: ids,
      seenFor: customer => customer.visitCount > 0,
    },
  ],
}

export const detailCards = {
  // An unknown scene gives an empty list. Each card is copied without its function, so callers get
  // plain data and can't alter the table through it.
  ofScene: (scene: string) =>
    (cards[scene] ?? []).map(({ seenFor: _, ...card }) => ({ ...card, scene, isShow: true })),
  // A card without a rule is seen for everyone, an unknown `cardId` for nobody.
  isSeen: (cardId: unknown, customer: Customer) =>
    Object.values(cards)
      .flat()
      .some(card => card.cardId === cardId && (card.seenFor?.(customer) ?? true)),
}

const item = (code: string, name: string, sort: number, isShow: boolean | number | string = true) => ({
  code,
  name,
  sort,
  isShow,
})

/** The project that arranges the toolbar itself; all others leave it to the people. */
export const toolbarItems: Record<string, ReturnType<typeof item>[]> = {
  '1102': [
    item('remark', '备忘', 1, '1'),
    item('check', '听录音', 2, 1),
    item('chooseCollaborator', '邀请协作', 3),
    item('portrait', '快捷汇报', 4),
    item('bind', '绑定录音', 5),
    item('qv-cus-click-call-phone', '拨打电话', 6),
    item('visiting', '特殊来访', 7),
    item('plate', '盘客记录', 8, false),
  ],
}
