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
