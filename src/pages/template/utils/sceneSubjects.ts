import type { ValidationSceneKind } from '@/api/template-records'

/** What the scenes of each kind analyse. */
export const sceneSubjects: Record<ValidationSceneKind, string> = {
  customer: '客户',
  follow: '跟进记录',
  note: '客户面谈录音',
  staff: '员工',
  meeting: '会议录音',
}
