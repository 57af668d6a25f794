/** What the page asks before it acts, and the words of each question. */
export type AskedAction = 'moveToRecycle' | 'summary' | 'bind'

/**
 * The right button is the one that goes ahead; its type sets how it looks.
 */
export interface DeletePopupConfig {
  title: string
  subTitle: string
  leftButtonText: string
  rightButtonText: string
  rightButtonType: 'danger' | 'primary'
}
/**
 * Both deletions share everything but the question itself.
 */
const removal = (subTitle: string): DeletePopupConfig => ({
  title: '操作提示',
  subTitle,
  leftButtonText: '取消',
  rightButtonText: '确定删除',
  rightButtonType: 'danger',
})

/**
 * The `Record` type makes a new `AskedAction` fail to compile until its words are added here.
 */
export const deletePopupConfigs: Record<AskedAction, DeletePopupConfig> = {
  moveToRecycle: removal('确定将录音移至回收站吗？'),
  summary: removal('确定删除当前总结吗？'),
  bind: {
    title: '绑定客户',
    subTitle: '录音未绑定客户，是否前往绑定？',
    leftButtonText: '忽略',
    rightButtonText: '去绑定',
    rightButtonType: 'primary',
  },
}
