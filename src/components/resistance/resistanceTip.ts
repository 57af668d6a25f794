import { ask } from '@/platform/dialogs'
import { isManagerRole } from '@/qv-base/utils/roles'
import { isTipShown, setTipShown } from '@/services/vureDirStorage'

/** Tells a manager about the finer categories, once per phone number. */
export function checkAndShowTip() {
  if (!isManagerRole() || isTipShown()) return
  setTipShown(true)
  void ask({
    title: '提醒',
    content:
      '新产生数据的抗性分类将会更加细化具体。对于历史数据默认沿用先前的分类标准，若要改用新方案进行分类，请联系对应的Halvetta运营人员。',
    showCancel: false,
    confirmText: '我知道了',
  })
}
