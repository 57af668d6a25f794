import type { Prompt } from '@/components/customer/cell/card'
import { ask } from '@/platform/dialogs'

/** The card layout of customers who share a field value. */
export const CustomerConfig = [
  'name',
  'phone',
  'cus_name',
  'visit_status',
  'event',
  'intent_level',
  'deal_status',
  'todo',
  'last_visit_duration',
  'last_service_score',
  'service_score',
  'ai_intent_level',
]

/** Says why a reception on the card has no recording. */
export const explain = ({ title, subTitle, leftButtonText }: Prompt) =>
  void ask({ title, content: subTitle, confirmText: leftButtonText, showCancel: false })
