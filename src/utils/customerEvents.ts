/** Event names by which pages of several features tell each other about customers and recordings. */
export const customerEvents = {
  /** {action: "update" or "reset"}: groups or portrait conditions changed. */
  UpdatePortrayal: 'QV_APP_CUSTOMER_UPDATE_PORTRAIL',
  GroupEdit: 'QV_APP_CUSTOMER_GROUP_EDIT',
  /** {action: "refresh", "remove" or "todo", id}: the customer list takes up that customer's change. */
  UpdateCustomerList: 'QV_APP_CUSTOMER_UPDATE_CUSTOMER_LIST',
  /** {vorId}: a rich-message follow-up cancelled the customer's to-do. */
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
  /** {startTime}: jump the transcript there (ms). */
  voiceOrientation: 'voiceDetailEvents.voiceOrientation',
  /** {type: "play", "pause", "rate" or "index", index, rate} */
  changeAudio: 'voiceDetailEvents.changeAudio',
  /** {type, data}: templates chosen in the template centre. */
  checkTemplate: 'voiceDetailEvents.checkTemplate',
  /** The file id of the fragment that plays now. */
  detailChangeAudio: 'voiceDetailEvents.detailChangeAudio',
  /** Whether the recording page plays. */
  detailChangeAudioStatus: 'voiceDetailEvents.detailChangeAudioStatus',
} as const
