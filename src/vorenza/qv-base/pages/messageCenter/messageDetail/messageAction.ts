import type { MessageRecord } from '../../../api/message'

const goodNewsTriggers = [4007, 4008]

/** What a tap on a message does; "gone" when it has nothing to open. */
export function messageAction({ sendTrigger, appJumpUrl }: MessageRecord, messageNoJump: number[]) {
  if (appJumpUrl && !messageNoJump.includes(sendTrigger))
    return appJumpUrl.includes('qvapp-vrz/qvappPage/pages/customer/index') ? 'tab' : 'page'
  return goodNewsTriggers.includes(sendTrigger) ? 'poster' : 'gone'
}
