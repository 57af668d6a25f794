/*
 * Describes the editable texts of a card as data: the input fields, the call that saves them and
 * the pages to refresh afterwards. The role type decides which of these texts are offered, and is
 * passed on by those that exist for both roles.
 */
import { cardApi } from '@/vorenza/qv-base/api/card'
import type { EditedText } from './components/FieldPopup.vue'

/**
 * `save` reads its values under the keys given in `texts`, so the two have to be renamed together.
 */
export interface CardText {
  title: string
  texts: EditedText[]
  save(values: Record<string, string>, roleType: number): Promise<unknown>
  /** The pages to refresh after a change. */
  refreshes: ('user' | 'home' | 'mine')[]
}

const signature: CardText = {
  title: '个性签名',
  texts: [{ key: 'slogan', placeholder: '个性签名', maxlength: 34 }],
  save: ({ slogan }, roleType) => cardApi.setSignature({ baseStr: slogan, roleType }),
  refreshes: ['user', 'mine'],
}
/**
 * Saved without a role type, because this text is not offered for role type 2.
 */
const weChatNum: CardText = {
  title: '微信号',
  texts: [{ key: 'saleWx', placeholder: '请输入微信号' }],
  save: ({ saleWx }) => cardApi.setWxNumber({ baseStr: saleWx }),
  refreshes: ['user', 'home'],
}
const post: CardText = {
  title: '职位',
  texts: [{ key: 'post', placeholder: '请输入职位' }],
  save: values => cardApi.setPost({ baseStr: values.post }),
  refreshes: ['user', 'home', 'mine'],
}
const introduction: CardText = {
  title: '顾问简介',
  texts: [
    { key: 'briefTitle', placeholder: '简介标题', maxlength: 17 },
    { key: 'brief', placeholder: '简介详情', maxlength: 1000, isLong: true },
  ],
  save: ({ briefTitle, brief }, roleType) => cardApi.setIntroduction({ briefTitle, brief, roleType }),
  refreshes: ['user'],
}

export const cardTextsOf = (roleType: number) =>
  roleType === 2 ? [signature, introduction] : [signature, weChatNum, post, introduction]
