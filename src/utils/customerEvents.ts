/** Event names by which pages of several features tell each other about customers and recordings. */
export const customerEvents = {
  /** Groups or portrait conditions changed. */
  UpdatePortrayal: 'QV_APP_CUSTOMER_UPDATE_PORTRAIL',
  GroupEdit: 'QV_APP_CUSTOMER_GROUP_EDIT',
  /** The customer list takes up that customer's change. */
  UpdateCustomerList: 'QV_APP_CUSTOMER_UPDATE_CUSTOMER_LIST',
  /** A rich-message follow-up cancelled the customer's to-do. */
  SuperInfoCancelTodo: 'QV_APP_CUSTOMER_SUPER_INFO_CANCEL_TODO',
  selectCustomerGroup: 'QV_APP_CUSTOMER_SELECTED_CUSTOMER_GROUP',
  /** The app went to the background. */
  PankeAppHide: 'QV_APP_CUSTOMER_PANKE_APP_HIDE',
} as const

export const quantumEvents = {
  /** The filter of the data board was edited. */
  UpdateQuantumList: 'QV_APP_QUANTUM_UPDATE_QUANTUM_LIST',
} as const

/** Between a recording page and the pages opened from it. Hear them through `useVoiceDetailEvent`. */
export const voiceDetailEvents = {
  /** Jump the transcript there. */
  voiceOrientation: 'voiceDetailEvents.voiceOrientation',
  changeAudio: 'voiceDetailEvents.changeAudio',
  /** Templates chosen in the template centre. */
  checkTemplate: 'voiceDetailEvents.checkTemplate',
  /** The file id of the fragment that plays now. */
  detailChangeAudio: 'voiceDetailEvents.detailChangeAudio',
  /** Whether the recording page plays. */
  detailChangeAudioStatus: 'voiceDetailEvents.detailChangeAudioStatus',
} as const

/** What another page did to a customer; without an `action` the row is renewed. */
export interface CustomerChange {
  action?: 'refresh' | 'remove' | 'todo' | 'update'
  id?: string
  vorId?: string
  updateId?: string
}

declare module '@/platform/events' {
  interface Events {
    [customerEvents.UpdatePortrayal]: { action: 'update' | 'reset' }
    [customerEvents.GroupEdit]: { action: 'add' | 'edit'; data: { groupId: string; groupName: string } }
    [customerEvents.UpdateCustomerList]: CustomerChange
    [customerEvents.SuperInfoCancelTodo]: { vorId: string }
    [customerEvents.selectCustomerGroup]: { groupId: string }
    [customerEvents.PankeAppHide]: undefined
    [quantumEvents.UpdateQuantumList]: undefined
    /** ms */
    [voiceDetailEvents.voiceOrientation]: { startTime: number }
    [voiceDetailEvents.changeAudio]: {
      type: 'play' | 'pause' | 'rate' | 'index'
      index?: number
      rate?: number
    }
    [voiceDetailEvents.detailChangeAudio]: string
    [voiceDetailEvents.detailChangeAudioStatus]: boolean
    /** A tip has opened or the page was tapped. */
    hideTips: undefined
  }
}
