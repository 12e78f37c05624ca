import type { ContentAsset } from '@/api/agent/new-media/content';
import type { NewMediaWorkspace } from '@/api/agent/new-media/workspace';

/** Shows an answer about a package until the next read. */
export const withPackage = (
  workspace: NewMediaWorkspace,
  answer: ContentAsset,
): NewMediaWorkspace => ({
  ...workspace,
  contentAssets: workspace.contentAssets.map((asset) => (asset.id === answer.id ? answer : asset)),
});
