/*
 * Turns the reason why voice recording cannot start into the props of a dialog and into what its
 * two buttons do. The reason passed to showException stays in shared reactive state, which
 * exceptionProps reads for the texts and answer reads for the action.
 */
import { reactive } from 'vue'
import { showToast } from '@/platform/dialogs'
import { mediaObstacle } from '@/platform/permissions'
import { gotoAppPermissionSetting } from '@/qv-base/utils/recordPermission'

const failures = {
  'no-permission': {
    subTitle: '请开启app麦克风使用权限',
    leftButtonText: '取消',
    rightButtonText: '前往设置',
  },
  occupied: {
    subTitle: '麦克风被占用将导致打开语音盘客失败\n请检查手机是否正在录音、录屏、播放视频、音乐',
    leftButtonText: '开启普通盘客',
    rightButtonText: '我已知晓',
  },
}

/** Says why the microphone cannot be had, and what to do about it. */
export function usePankeVoice(startNormal: () => unknown) {
  const exception = reactive({ show: false, type: 'occupied' as keyof typeof failures })

  function showException(type: keyof typeof failures) {
    // An obstacle that can be named is shown as a toast instead, and the dialog stays closed.
    if (mediaObstacle()) return showToast(mediaObstacle())
    Object.assign(exception, { type, show: true })
  }
  function answer({ buttonType }: { buttonType: 'leftButton' | 'rightButton' }) {
    const isLeft = buttonType === 'leftButton'
    // The same button means different things: left starts the normal way when the microphone is
    // occupied but merely cancels when permission is missing.
    if (exception.type === 'occupied' && isLeft) startNormal()
    if (exception.type === 'no-permission' && !isLeft) void gotoAppPermissionSetting()
  }
  const exceptionProps = () => ({
    ...failures[exception.type],
    title: '无法打开语音盘客',
    subTitleCenter: true,
    show: exception.show,
    'onUpdate:show': (now: boolean) => (exception.show = now),
    onChange: answer,
  })
  return { showException, exceptionProps }
}
