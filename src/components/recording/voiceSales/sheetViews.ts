/*
 * Turns the state of a voice sales session into the icon, texts and buttons of the sheet. The
 * sheet field picks the finish or cancel view, and anything else gets the unavailable view, whose
 * buttons depend on what went wrong. Apart from the one that opens the settings, the buttons act
 * by sending events to the voiceSales store, which owns the session.
 */
import { ask, showToast } from '@/platform/dialogs'
import { pageStack, queryText } from '@/platform/pages'
import { openSettings } from '@/platform/permissions'
import { voiceSales } from '@/stores/voiceSales'
import { isIn, microphoneRefusedText, type VoiceSalesSession } from '@/stores/voiceSession/state'
import { formatLocalDateTime } from '@/utils/date'

export interface SheetView {
  icon: string
  title: string
  text: string
  /** The last action is the main one. */
  actions: [label: string, run: () => unknown][]
}

const { send } = voiceSales
const close = () => send('closeSheet')
const cancel = () => send('cancelSession')

/**
 * Cancels only after the user has confirmed; any other answer leaves the session as it is.
 */
async function discard() {
  if (await ask({ title: '放弃本次盘销？', content: '录音不会保存', confirmText: '放弃', danger: true }))
    cancel()
}

function restart() {
  send('resetSession')
  // The user may have moved on to another colleague since.
  const onShow = queryText(pageStack().at(-1)?.query ?? {}, 'targetUserId')
  // Without a user in the page's query, or with the one already in the context, the context stays.
  // A new one has to be set before the start sheet opens.
  if (onShow && onShow !== voiceSales.state.contextTargetUserId)
    send('setPageContext', onShow, formatLocalDateTime())
  send('openStartSheet', 'detail')
}

/**
 * The first match wins, so a failed upload offers its retry even if recoveryBlocked or elsewhere
 * is set too.
 */
function unavailableActions(state: VoiceSalesSession): SheetView['actions'] {
  if (isIn(state, 'UPLOAD_FAILED'))
    return [
      ['放弃录音', discard],
      ['重新提交', () => send('retryUpload')],
    ]
  if (isIn(state, 'SESSION_INVALID'))
    return [
      ['取消盘销', () => send('resetSession')],
      ['重新开始', restart],
    ]
  // The server may refuse the cancel for good, and the user must still get away.
  if (isIn(state, 'CANCEL_FAILED'))
    return [
      ['直接退出', () => send('resetSession')],
      ['重新取消', cancel],
    ]
  if (state.recoveryBlocked) return [['取消本次盘销', cancel]]
  if (state.elsewhere)
    return [
      ['暂不开始', close],
      ['取消那场并开始', () => send('replaceElsewhere')],
    ]
  // Only a refused microphone can be put right in the settings; for other reasons the user can
  // just close the sheet.
  if (state.unavailableReason !== microphoneRefusedText) return [['我知道了', close]]
  return [
    ['暂不开启', close],
    ['去开启', () => openSettings('app').catch(() => showToast('请在系统设置中开启麦克风权限'))],
  ]
}

/** The finish, cancel and unavailable sheets. */
export function sheetView(state: VoiceSalesSession): SheetView {
  if (state.sheet === 'finish')
    return {
      icon: 'circle-check',
      title: '结束本次盘销？',
      text: '提交后 AI 将根据录音生成盘销总结和提升建议',
      actions: [
        ['放弃录音', discard],
        ['继续盘销', close],
        ['结束并提交', () => send('stopAndFinish')],
      ],
    }
  if (state.sheet === 'cancel') {
    // The reason picks the text and the state picks the buttons: in SHORT_RECORDING the sheet has
    // no button for going on.
    const isShort = state.cancelReason === 'TOO_SHORT'
    return {
      icon: 'clock',
      title: '取消本次盘销？',
      text: isShort ? '录音不足30秒，无法生成 AI 总结，取消后录音不会保存' : '已填写的内容不会保存',
      actions: isIn(state, 'SHORT_RECORDING')
        ? [['取消盘销', cancel]]
        : [
            ['继续盘销', close],
            ['取消盘销', cancel],
          ],
    }
  }
  return {
    icon: 'alert',
    title: isIn(state, 'UPLOAD_FAILED')
      ? '录音未提交'
      : state.elsewhere
        ? '已有进行中的语音盘销'
        : '语音盘销暂不可用',
    text: state.unavailableReason,
    actions: unavailableActions(state),
  }
}
