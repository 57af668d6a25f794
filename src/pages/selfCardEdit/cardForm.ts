/** The card as the editor holds it: loading, checking and saving. */
import { listOf } from '@/qv-base/http/dataOf'
import { verifyPhone } from '@/qv-base/utils/hlv'
import { textOf } from '@/utils/looseFields'
import type { BusinessCard, CardDisplayConfig, CardFile, ProjectIntroItem } from '../selfCard/cardApi'
import {
  isOtherKind,
  isServerId,
  saveEntries,
  sizeProblem,
  uniqueFiles,
} from '../selfCard/materials/cardFiles'
import {
  allFileGroups,
  documentFileGroups,
  splitFilesBySize,
} from '../selfCard/materials/selfCardEditMaterials'

export const basicFields = [
  { key: 'name', label: '姓名', maxlength: 20 },
  { key: 'mobile', label: '手机号', maxlength: 11, inputmode: 'tel' },
  { key: 'employmentProjectName', label: '任职项目', maxlength: 30 },
  { key: 'positionName', label: '职位', maxlength: 20 },
] as const

/**
 * `formOf` copies only these switches, so one that is not listed here is lost from the form and
 * from the next save.
 */
const switches: (keyof CardDisplayConfig)[] = [
  'showPersonalIntro',
  'showProjectIntro',
  'showProjectMaterial',
  'showAiQa',
  'showShareBtn',
  'showEvaluateBtn',
]
/**
 * Drops files of a kind outside `groups`, then repeated ones. Files loaded with the card and files
 * taken over from the chat app both pass through here, so the same rule holds for both.
 */
export const listFor = (files: CardFile[] | null | undefined, groups: readonly string[]) =>
  uniqueFiles(listOf(files).filter(file => !isOtherKind(file, groups)))

/**
 * The checks call `trim` on the texts without testing for null, so they have to be strings from
 * here on. With `??` a stored `false` stays off, and only a missing or null switch becomes `true`.
 * An empty `aiQaKnowledgeBases` also counts as given; `cardFiles` is read only when it is null or
 * missing.
 */
export function formOf(card: BusinessCard) {
  return {
    cardId: card.cardId ?? '',
    tenantId: card.tenantId ?? '',
    estateId: card.estateId ?? '',
    userId: card.userId ?? '',
    name: textOf(card.name),
    mobile: textOf(card.mobile),
    employmentProjectName: textOf(card.employmentProjectName),
    positionName: textOf(card.positionName),
    avatarFileId: card.avatarFileId ?? 0,
    avatarUrl: textOf(card.avatarUrl),
    personalIntroContext: textOf(card.personalIntroContext),
    wechatQrCodeUrl: textOf(card.wechatQrCodeUrl),
    shareImgUrl: textOf(card.shareImgUrl),
    displayConfig: Object.fromEntries(
      switches.map(key => [key, card.displayConfig?.[key] ?? true]),
    ) as CardDisplayConfig,
    /** Only entries from the service have an `id`. */
    projectIntroItems: listOf(card.projectIntroItems).map((item): ProjectIntroItem => ({
      ...item,
      title: textOf(item.title),
      content: textOf(item.content),
    })),
    projectMaterialFiles: listFor(card.projectMaterialFiles, allFileGroups),
    aiQaKnowledgeBases: listFor(card.aiQaKnowledgeBases ?? card.cardFiles, documentFileGroups),
  }
}
/**
 * Derived from `formOf`, so a field added there also reaches the save body, which spreads the rest
 * of the form.
 */
export type CardForm = ReturnType<typeof formOf>

/**
 * Returns the first problem in the order of the list, or '' when the card can be saved. Sections
 * that are switched off are not checked, so an unfinished one can be saved by hiding it.
 */
export function cardProblem(form: CardForm): string {
  const { showPersonalIntro, showProjectIntro, showProjectMaterial, showAiQa } = form.displayConfig
  // Adds the name of the first file that is too large. `[0]` is read only after `sizeProblem` has
  // reported something, so both must apply the same limits.
  const named = (section: string, files: CardFile[]) => {
    const problem = sizeProblem(section, files)
    return problem && `${problem}：${splitFilesBySize(files).invalidFiles[0].fileName}`
  }
  // The whole array is built before it is searched, so each entry must cope with any form, even
  // when an earlier one has failed. Lengths are measured after trimming: 20 characters with spaces
  // around them pass a limit of 20.
  const problems = [
    ...basicFields.flatMap(({ key, label, maxlength }) => [
      !form[key].trim() && `请填写${label}`,
      form[key].trim().length > maxlength && `${label}不能超过${maxlength}个字符`,
    ]),
    !verifyPhone(form.mobile.trim()) && '手机号格式不正确',
    showPersonalIntro && !form.personalIntroContext.trim() && '请填写个人简介',
    showProjectIntro && !form.projectIntroItems.length && '请添加项目介绍',
    ...(showProjectIntro ? form.projectIntroItems : []).flatMap(({ title, content }) => [
      !title?.trim() && '请填写项目介绍标题',
      !content?.trim() && '请填写项目介绍内容',
    ]),
    showProjectMaterial && !form.projectMaterialFiles.length && '请添加项目资料',
    showAiQa && !form.aiQaKnowledgeBases.length && '请添加AI问答的知识库',
    showProjectMaterial && named('项目资料', form.projectMaterialFiles),
    showAiQa && named('AI问答', form.aiQaKnowledgeBases),
  ]
  return problems.find(Boolean) || ''
}

/**
 * Leaves `avatarUrl` out and sends the files of the AI as `cardFiles`. `sortNo` follows the
 * position in the form, so a new entry placed before a stored one gets 1 and the stored one 2. An
 * `id` is sent only if the service gave it.
 */
export function saveBodyOf({ avatarUrl: _, aiQaKnowledgeBases, ...form }: CardForm): BusinessCard {
  return {
    ...form,
    displayConfig: { ...form.displayConfig },
    projectIntroItems: form.projectIntroItems.map(({ id, ...item }, index) => ({
      ...item,
      ...(isServerId(id) && { id }),
      sortNo: index + 1,
    })),
    projectMaterialFiles: saveEntries(form.projectMaterialFiles),
    cardFiles: saveEntries(aiQaKnowledgeBases),
  }
}
