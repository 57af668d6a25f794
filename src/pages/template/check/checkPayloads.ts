/*
 * Prepares the data of an effect check. A stored draft is completed from the template's details,
 * the chosen staff member is stripped of old summary ids, and draft and chosen source together
 * become the validation request.
 */
import { ownerTypeOf } from '@/api/template-api'
import {
  classifyValidationScene,
  type EffectValidatePayload,
  type TemplateDetail,
  type TemplateSavePayload,
} from '@/api/template-records'
import { firstText } from '@/utils/looseFields'
import type { EffectCheckDraft } from '../utils/effectCheckDraft'
import { normalizeDataSourceList } from '../utils/promptSources'
import type { ValidationSourceOption } from '../utils/validationOptions'

/** Fills what `stored` lacks from the template. A field that the user emptied stays empty. */
export function rebuildPayload(
  stored: Partial<TemplateSavePayload>,
  detail: TemplateDetail,
): TemplateSavePayload {
  // `??` passes over only null and undefined, so a stored empty text wins over the template's
  // value. For `systemLlm` the template's own candidates are joined by `||` instead, so an empty
  // one there gives way to the next.
  const templateConfig = stored.templateConfig ?? detail.templateConfig ?? {}
  return {
    templateId: firstText(stored, 'templateId'),
    templateName: stored.templateName ?? detail.templateName ?? '',
    content: stored.content ?? detail.content ?? '',
    level1Type: (stored.level1Type ?? firstText(detail, 'level1Type', 'level1_code', 'level1Code')).trim(),
    level2Type: (stored.level2Type ?? firstText(detail, 'sceneCode', 'level2Type')).trim(),
    sceneName: stored.sceneName ?? firstText(detail, 'sceneName', 'level2Name'),
    llm: stored.llm ?? detail.llm ?? '',
    systemLlm:
      stored.systemLlm ??
      (detail.systemLlm || detail.templateConfig?.systemLlm || templateConfig.systemLlm || ''),
    templateConfig,
    dataSourceList: normalizeDataSourceList(stored.dataSourceList ?? detail.dataSourceList),
  }
}

/** The staff summary is written anew for the check, so the ids of an earlier one are left out. */
export function prepareStaffVerifySource(option?: ValidationSourceOption): ValidationSourceOption {
  const staffUserId = firstText(option, 'staffUserId', 'bizId', 'id')
  if (!staffUserId) throw new Error('请先选择员工')
  // A shallow copy, so the deletions below leave the caller's option untouched.
  const prepared: Record<string, unknown> = { ...option, staffUserId }
  delete prepared.staffSummaryTaskId
  delete prepared.staff_summary_task_id
  return prepared as unknown as ValidationSourceOption
}

export function buildValidatePayload(
  { savePayload, publishMeta }: EffectCheckDraft,
  option?: ValidationSourceOption,
): EffectValidatePayload {
  const sceneCode = savePayload.level2Type
  const kind = classifyValidationScene(sceneCode)
  // The order decides when an option has several ids: with staffUserId 5 and id 9, a staff check
  // sends 5 as `bizId`. Other kinds don't look at `staffUserId`.
  const idFields = kind === 'staff' ? ['staffUserId', 'bizId', 'id'] : ['bizId', 'customerId', 'id']
  // Without an option the snapshot is `{}`. Each call makes a new request id from the time and up
  // to eight random base-36 digits, so building the payload again for a retry changes it. `vorId`
  // is present only for kinds other than staff and meeting.
  return {
    sceneCode,
    ownerType: ownerTypeOf(publishMeta.isCustom),
    templateId: savePayload.templateId || undefined,
    bizType: kind,
    bizId: firstText(option, ...idFields),
    bizDataSnapshot: JSON.stringify(option ?? {}),
    frontendRequestId: `validate_${Date.now()}_${Math.random().toString(36).slice(2, 10)}`,
    targetVersionType: 'draft',
    templateConfig: savePayload.templateConfig,
    dataSourceList: normalizeDataSourceList(savePayload.dataSourceList),
    ...(kind !== 'staff' && kind !== 'meeting' && { vorId: firstText(option, 'vorId', 'customerId', 'id') }),
  }
}
