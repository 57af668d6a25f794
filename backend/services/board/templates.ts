/** The board's card templates. Managers start with the featured one; others have none and see the introduction. */
import { cardCatalogue, featuredGroups } from '#backend/records/board/cardCatalogue'
import { keep } from '#backend/server/kept'
import { defineService, refuse, type Call } from '#backend/server/service'
import { dayAt, stamp, toMinute } from '#backend/world/time'
import type { CardTemplate, FeaturedMethod } from '../../../src/qvapp-quantum/api/methodApi'
import type { BoardCardGroup } from '../../../src/qvapp-quantum/dataQuantum/card'

/**
 * Narrows the shared type so that both fields are certain to be present; lookups by id and the
 * list of methods depend on them.
 */
type Template = CardTemplate & { templateId: string; updateTime: string }

/**
 * lists holds the templates of each person in each project, and newest is the last id handed out.
 * The number is shared by templates, groups and cards, so an id made by newId is not repeated
 * among them.
 */
const kept = keep('board templates', () => ({
  lists: new Map<string, Template[]>(),
  newest: 550000,
  feedback: [] as string[],
}))
const newId = () => String(++kept.newest)

/**
 * This id names the offer itself and is what the sync route checks. Copies in a person's list have
 * ids of their own.
 */
const featured: FeaturedMethod = {
  templateId: '5500',
  title: '案场五步复盘法',
  labels: '案场管理 · 每日复盘',
  picture: '/oss/board/method-cover.svg',
  authorName: '顾衡',
  authorInfo: '项目总监，十二年案场管理经验',
  content: '/oss/board/method-steps.svg',
}

/** Gives new groups and cards their ids, and new cards their default settings. */
const stored = (groups: BoardCardGroup[]): BoardCardGroup[] =>
  groups.map(({ groupId, name, cardInfoList }, rank) => ({
    groupId: groupId || newId(),
    name,
    rank,
    cardInfoList: cardInfoList.map(({ cardInfoId, templateCardId, config }, rank) => {
      // Cards are looked up in the catalogue by cardInfoId, and an unknown one refuses the whole
      // template.
      const card = cardCatalogue.find(one => one.cardInfoId === cardInfoId) ?? refuse('400', '数据卡片不存在')
      // Everything except the settings and the id comes from the catalogue, so other card fields
      // sent by the client are ignored. The spread makes a new object, which lets a later change
      // of settings replace config on this copy without touching the catalogue entry. rank is the
      // position in the list sent.
      return { ...card, config: config ?? card.config, templateCardId: templateCardId ?? newId(), rank }
    }),
  }))

/**
 * Groups start with an empty id so that stored gives them new ones. Each card type named in
 * featuredGroups must exist in the catalogue; the assertion only silences the compiler and doesn't
 * check it.
 */
const featuredCopy = (estateId: string, templateId: string, updateTime: string): Template => ({
  templateId,
  templateName: featured.title,
  hasUse: true,
  updateTime: toMinute(updateTime),
  cardGroupVOList: stored(
    Object.entries(featuredGroups(estateId)).map(([name, types]) => ({
      groupId: '',
      name,
      cardInfoList: types.map(type => cardCatalogue.find(card => card.type === type)!),
    })),
  ),
})

function templatesOf({ user, session, world }: Call) {
  // The project is part of the key, so one person has a separate list in each project.
  const key = `${user.id} ${session.estateId}`
  // The starting list is created on first access and kept from then on. Whether the person manages
  // the project is therefore decided at that moment and not asked again.
  if (!kept.lists.has(key))
    kept.lists.set(
      key,
      world.people.manages(user, session.estateId)
        ? [featuredCopy(session.estateId, '5501', dayAt(-12, '09:30'))]
        : [],
    )
  // This is the stored array itself, not a copy: put and the card routes change it in place, and
  // that is how their changes last.
  return kept.lists.get(key)!
}

/**
 * Searches the caller's own list, so an id from somebody else's list is answered as not found. The
 * conversion lets numeric ids match.
 */
const requireTemplate = (call: Call, id: unknown) =>
  templatesOf(call).find(one => one.templateId === String(id)) ?? refuse('400', '方法不存在或已删除')

/**
 * Searches all of the caller's templates, because a request names just the card. The list
 * containing it is returned too, since removal has to change that array. The id is compared
 * without conversion, so it must arrive as a string.
 */
function requireCard(call: Call) {
  for (const { cardInfoList } of templatesOf(call).flatMap(one => one.cardGroupVOList)) {
    const card = cardInfoList.find(one => one.templateCardId === call.body.templateCardId)
    if (card) return { card, cardInfoList }
  }
  return refuse('400', '卡片不存在或已移除')
}

function put(call: Call, template: Template) {
  const list = templatesOf(call)
  // At most one template per list is in use. The flags are cleared before the new one is stored;
  // saving a template that isn't in use leaves the others alone.
  if (template.hasUse) for (const other of list) other.hasUse = false
  const index = list.findIndex(one => one.templateId === template.templateId)
  // A new template goes to the front, while an existing one is replaced where it stands.
  if (index < 0) list.unshift(template)
  else list[index] = template
}

export default defineService({
  'GET /quantum/card/catalogue': () => cardCatalogue,
  'GET /quantum/card/method/featured': () => featured,
  'GET /quantum/card/method/mine': call =>
    templatesOf(call).map(({ cardGroupVOList, ...summary }) => summary),
  'GET /quantum/card/template/:templateId': call => requireTemplate(call, call.params.templateId),
  'POST /quantum/card/template': call => ({
    cardGroupVOList: requireTemplate(call, call.body.templateId).cardGroupVOList,
    picture: featured.picture,
  }),
  'GET /quantum/card/sync/sys/template/:templateId': call => {
    if (call.params.templateId !== featured.templateId) refuse('400', '该方法已下线')
    // The copy gets a fresh id, so syncing twice adds two templates. Each copy is marked as in use
    // and takes over from the previous one.
    put(call, featuredCopy(call.session.estateId, newId(), stamp()))
  },
  'POST /quantum/card/template/save': call => {
    const { templateId, templateName, hasUse, cardGroupVOList } = call.body
    if (!templateName) refuse('400', '请输入方法名称')
    if (!cardGroupVOList?.length) refuse('400', '请至少添加一个分类')
    // An id in the request must belong to an existing template, otherwise the call is refused;
    // without one a new template is created. The argument is built completely before put runs, so
    // an unknown card in stored leaves the list unchanged.
    put(call, {
      templateId: templateId ? requireTemplate(call, templateId).templateId : newId(),
      templateName,
      hasUse: Boolean(hasUse),
      updateTime: toMinute(stamp()),
      cardGroupVOList: stored(cardGroupVOList),
    })
  },
  'POST /quantum/card/info/save': call => void (requireCard(call).card.config = call.body.config),
  'POST /quantum/card/info/remove': call => {
    const { card, cardInfoList } = requireCard(call)
    // Acts on the stored list, so the removal lasts. The other cards keep their rank, because
    // ranks are assigned in stored when a template is saved.
    cardInfoList.splice(cardInfoList.indexOf(card), 1)
  },
  'POST /quantum/card/feedback': ({ body }) => void kept.feedback.push(body.content),
})
