/** The entries of the "mine" tab, by role and by the tenant's switches. */
import { channelRoleCodes } from '../../utils/gutils'
import { subAppRoutes } from '../../utils/routes'
import type { AuthConfig } from '../../utils/storage'

/**
 * Without a user the code is empty, and messages, approvals and quick phrases are all off;
 * `approvalTriggers` still gets the list for everyone but `XSJL`.
 */
export function roleRights({ user }: AuthConfig) {
  const code = user?.currentRoleCode ?? ''
  const isChannel = channelRoleCodes.includes(code)
  // Approvals build on this value: a `commissioner` named 自渠专员 has messages, but the 自渠 in the
  // name takes the approvals away.
  const hasMessages = isChannel || code === 'ZYGW' || code === 'XSJL'
  return {
    hasMessages,
    hasApprovals: hasMessages && !user?.currentRoleName?.includes('自渠'),
    hasQuickPhrases: isChannel || code === 'ZYGW',
    approvalTriggers: code === 'XSJL' ? [4002, 4005] : [4001, 4003, 4004],
  }
}

export interface MineState {
  isHosted: boolean
  messageCount?: number
  approvalCount?: number
  training?: { isOpen?: boolean; iconUrl?: string } | null
}

export const systemMessagesUrl = `${subAppRoutes.messages}?type=system`

export function mineMenu(config: AuthConfig, { isHosted, messageCount, approvalCount, training }: MineState) {
  const rights = roleRights(config)
  // A tenant without stored switches counts as having them all off.
  const func = config.func ?? {}
  const mine = '/vorenza/qv-base/pages/mine'
  const vrz = '/qvapp-vrz/qvappPage'
  const marketing = '/qvapp-marketing/marketingPages'
  // The first element may be any value, since only its truthiness counts: 项目日报 needs both
  // `project_logs` and `dayNewspaper`. The order of the rows is the order of the menu.
  const entries: [isShown: unknown, text: string, icon: string, url: string, badgeCount?: number][] = [
    [rights.hasMessages, '消息中心', 'message', systemMessagesUrl, messageCount],
    [rights.hasApprovals, '交易审批', 'shield', subAppRoutes.transactions, approvalCount],
    [func.project_logs && config.dayNewspaper, '项目日报', 'file', `${vrz}/adminPages/projectLogList/index`],
    [func.voice_helper, 'AI接访助手', 'sparkles', `${vrz}/pages/voiceHelper/index?source=xsjlVoice`],
    [func.my_team, '我的团队', 'users', `${marketing}/myTeam/index`],
    [func.recruitment_offline, '招募下线', 'user-plus', `${marketing}/recruitUnlined/index`],
    [rights.hasQuickPhrases, '快捷用语', 'quote', `${mine}/quickPhrase`],
    [training?.isOpen, '我的培训', training?.iconUrl || 'book', `${mine}/myTraining`],
    [true, '意见反馈', 'edit', `${mine}/problemFeedback`],
    [!isHosted, '设置', 'settings', `${mine}/mySet`],
  ]
  // Hidden entries stay in the result with `isShow` false, so whoever displays the menu has to
  // filter by it.
  return entries.map(([isShown, leftText, leftImg, url, badgeCount]) => ({
    isShow: !!isShown,
    leftText,
    leftImg,
    url,
    badgeCount,
    rightIcon: true,
  }))
}
