/** Editing the business card and the project's template. */
import { randomUUID } from 'node:crypto'
import type { CardDetail } from '@/qvapp-vrz/qvappPage/pages/aiCard/cardPages'
import { type Card, cardOf, cards, cardTexts, previewUrlOf } from '#backend/records/marketing/cards'
import { managesCustomers } from '#backend/records/sales/access'
import { type Call, applyEdit, defineService, modulePaged, refuse } from '#backend/server/service'
import { type Content, contents } from '#backend/world/sales/contents'

/**
 * Returns the card itself, not a copy, because callers change it in place. Role 2 is the project's
 * card and needs a manager; the role comes from the body unless the caller sets it.
 */
function editedCard(call: Call, roleType: unknown = call.body?.roleType) {
  if (Number(roleType) === 2 && !managesCustomers(call)) refuse('403', '只有经理可以修改项目名片')
  return cardOf(call.session.estateId, call.user, roleType)
}

const store = async ({ files, origin }: Call, file: unknown) => files.url((await files.save(file)).id, origin)

/** A reference's id names its card too, because a deletion carries no role. */
const referenceId = (card: Card, content: Content) => `${card.id}-${content.id}`

const contentFields = ({ origin }: Call, content: Content) => ({
  title: content.title,
  imgUrl: origin + content.imgUrl,
  previewUrl: previewUrlOf(origin, content),
})

/**
 * Sorts the card's references into the page's sections by cmeType. Images merge two sources:
 * referenced contents, whose ids name the card, and uploaded pictures with ids of their own.
 */
function cardDetail(call: Call, roleType: unknown): CardDetail {
  const card = cardOf(call.session.estateId, call.user, roleType)
  const referenced = (cmeType: number) =>
    card.references
      .filter(content => content.cmeType === cmeType)
      .map(content => ({ id: referenceId(card, content), ...contentFields(call, content) }))
  return {
    id: card.id,
    ...cardTexts(call.session.estateId, call.user, roleType),
    vrs: referenced(60),
    articles: referenced(10),
    attachVideo: card.videos,
    attachImg: [...referenced(40), ...card.pictures],
  }
}

/**
 * Offers the contents of one type that the card does not hold yet. Both tests compare by identity,
 * so cards must reference the very objects kept in contents. refCount counts the cards that hold a
 * content.
 */
function library(call: Call) {
  const { session, user, body } = call
  const { references } = cardOf(session.estateId, user, body.roleType)
  const rows = contents
    .ofEstate(session.estateId)
    .filter(content => content.cmeType === Number(body.cmeType) && !references.includes(content))
    .map(content => ({
      cmeId: content.id,
      ...contentFields(call, content),
      refCount: [...cards.values()].filter(card => card.references.includes(content)).length,
    }))
  return modulePaged(rows, body)
}

/**
 * Builds the handler for a single text. The void drops the edit's result, so the answer carries no
 * data.
 */
const setText = (key: keyof Card['texts']) => (call: Call) =>
  void applyEdit(editedCard(call).texts, { [key]: call.body.baseStr })

export default defineService({
  'GET /api/v3/get-card': call => cardDetail(call, call.query.roleType),
  'GET /vazaviv-sale/ai-card/v1/query-card': ({ session, user }) => ({
    ...cardTexts(session.estateId, user),
    attach: cardOf(session.estateId, user).attach,
  }),
  'PUT /vazaviv-sale/ai-card/v1/update-card': call => {
    const { attach, aiCardId, avatar, ...texts } = call.body
    // The role is fixed to 1, so this request edits the caller's own card whatever the body says.
    const card = editedCard(call, 1)
    if (aiCardId !== card.id) refuse('400', '名片不存在')
    applyEdit(card, { attach })
    applyEdit(card.texts, { ...texts, avatar })
    // An unchanged picture keeps following the account's.
    if (avatar === call.user.avatar.url) delete card.texts.avatar
  },

  'PUT /vazaviv-sale/card/v1/slogan': setText('slogan'),
  'PUT /vazaviv-sale/card/v1/wx': setText('saleWx'),
  'PUT /vazaviv-sale/card/v1/post': setText('post'),
  'PUT /vazaviv-sale/card/v1/brief': call =>
    void applyEdit(editedCard(call).texts, {
      briefTitle: call.body.briefTitle,
      brief: call.body.brief,
    }),
  'POST /vazaviv-sale/card/v1/code': async call =>
    void (editedCard(call).texts.saleQrCode = await store(call, call.body.file)),
  'POST /vazaviv-sale/card/v1/up-attach-file': async call => ({ url: await store(call, call.body.file) }),
  'POST /vazaviv-sale/card/v2/uni-app/upload-attach-files': async call => {
    // A fileNumber of 2 reads file0 and file1. Saving them one at a time keeps the pictures in
    // upload order; a missing number adds nothing.
    const { pictures } = editedCard(call)
    for (let at = 0; at < Number(call.body.fileNumber); at++)
      pictures.push({ id: randomUUID(), url: await store(call, call.body[`file${at}`]), attachType: 2 })
  },
  'DELETE /vazaviv-sale/card/v1/attach/:id/:type': call => {
    const { id, type } = call.params
    // The request does not say which card is meant, so both are searched for a manager. Others get
    // role 1 alone, since editedCard would refuse them role 2.
    for (const card of (managesCustomers(call) ? [1, 2] : [1]).map(roleType => editedCard(call, roleType))) {
      // A reference's id holds its card's id, so at most one of the two cards loses it. Other
      // types are looked for among videos and pictures alike.
      if (type === '1') card.references = card.references.filter(content => referenceId(card, content) !== id)
      else
        for (const key of ['videos', 'pictures'] as const)
          card[key] = card[key].filter(file => file.id !== id)
    }
  },

  'POST /vazaviv-sale/ref/v2/ref': library,
  'POST /vazaviv-sale/ref/v1/vr/ref': library,
  'POST /vazaviv-sale/ref/v2/add/ref': call => {
    const card = editedCard(call)
    // Every id is resolved before the card is touched, so one unknown content leaves the
    // references as they were.
    const added = ((call.body.addCmeId ?? []) as string[]).map(
      id => contents.find(call.session.estateId, id) ?? refuse('400', '内容已下架'),
    )
    // The set keeps the existing order and drops a content added twice.
    card.references = [...new Set([...card.references, ...added])]
  },
  'GET /vazaviv-sale/card/v1/default-template/list': call => [cardDetail(call, 2)],
  'PUT /vazaviv-sale/card/v1/default-template': call => {
    // Reads the template through cardOf, because copying from it needs no manager role; only the
    // caller's own card is written.
    const { id, references, videos, pictures } = cardOf(call.session.estateId, call.user, 2)
    if (call.query.templateId !== id) refuse('400', '模板不存在')
    // Copies need new ids: a manager's deletion goes through both cards, and a shared id would
    // remove the template's file along with the copy.
    const copies = (files: Card['videos']) => files.map(file => ({ ...file, id: randomUUID() }))
    Object.assign(editedCard(call, 1), {
      references: [...references],
      videos: copies(videos),
      pictures: copies(pictures),
    })
  },
})
