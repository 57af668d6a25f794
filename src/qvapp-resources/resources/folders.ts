import type { ResourceDir } from '@/api/resourceFilesApi'
import { listOf } from '@/qv-base/http/dataOf'

export interface KnowledgeDirNode extends ResourceDir {
  children?: KnowledgeDirNode[]
  isOpen?: boolean
}
export type FolderStep = { id: string; name: string }

export const rootFolder: FolderStep = { id: '0', name: '全部资源' }

/** From the top-level folder down to the one with this id; empty when the tree doesn't hold it. */
export function pathOfFolder(nodes: KnowledgeDirNode[] | null | undefined, id: string): FolderStep[] {
  for (const node of listOf(nodes)) {
    const step = { id: String(node.id), name: node.name }
    if (step.id === id) return [step]
    const below = pathOfFolder(node.children, id)
    if (below.length) return [step, ...below]
  }
  return []
}
