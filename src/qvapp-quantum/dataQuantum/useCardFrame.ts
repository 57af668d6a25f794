import { computed, reactive, type EmitFn } from 'vue'
import { openPage, pageUrl } from '@/platform/pages'
import { deepClone } from '@/utils/deepClone'
import { parseConfig, type CardConfig } from '../utils/condition'
import { setCardDetailConfig } from '../utils/detail'
import type { CardEvents, CardPatch, CardProps } from './card'
import type { Settings } from './cardSettings'

export interface CardFrameOptions {
  /** Without settings the card's popup offers only its actions. */
  settings?: Settings
  /** Runs on the settings when they are read and again before they are saved. */
  normalize?(config: CardConfig): CardConfig
  /** What every save and retry tells the loader, e.g. the tab on show. */
  patch?(config: CardConfig): CardPatch
  /** What a retry tells the loader; `patch` by default. */
  retryPatch?(): CardPatch | undefined
  /** Settings that every save writes. */
  always?(): CardConfig
}

/** What all cards do with their record and settings. Hand the result to `CardFrame`. */
export function useCardFrame<Data = any>(
  props: CardProps,
  emit: EmitFn<CardEvents>,
  options: CardFrameOptions = {},
) {
  const { normalize = (config: CardConfig) => config } = options
  const config = computed(() => normalize(parseConfig(props.itemData.config)))

  function save(changes: CardConfig = {}, patch: CardPatch = {}) {
    const next = normalize({ ...config.value, ...options.always?.(), ...changes })
    emit('cardClick', props.itemData.type, props.index, false, {
      ...options.patch?.(next),
      ...patch,
      config: JSON.stringify(next),
    })
  }

  /** Loads the card again without saving. */
  const reload = (patch = options.retryPatch ? options.retryPatch() : options.patch?.(config.value)) =>
    emit('cardClick', props.itemData.type, props.index, true, patch)

  function goDetail(page: string, query: Record<string, unknown> = {}) {
    setCardDetailConfig(deepClone(config.value))
    void openPage(pageUrl(`/qvapp-quantum/dataDetail/${page}`, query))
  }

  return reactive({
    props,
    emit,
    settings: options.settings,
    config,
    data: computed<Partial<Data>>(() => props.itemData.resData ?? {}),
    /** A missing figure is 0, unless its request has failed. */
    figure: (value: unknown) => String(value ?? (props.itemData.loadFailed ? '--' : 0)),
    save,
    reload,
    goDetail,
  })
}

export type CardFrameState = ReturnType<typeof useCardFrame<any>>
