import type { ContentAsset } from './content';

/** A person has let it go out. */
export const isApproved = ({ approvalState }: Pick<ContentAsset, 'approvalState'>): boolean =>
  approvalState === 'APPROVED' || approvalState === 'PUBLISHED';

/** The check of its words has found nothing, either. */
export const isPublishable = (
  asset: Pick<ContentAsset, 'adLawPassed' | 'approvalState'>,
): boolean => isApproved(asset) && asset.adLawPassed;
