/** Limits for exports that the browser builds in memory as a whole. */
export const EXPORT_VOLUME_LIMITS = {
  warningRecords: 500,
  warningCells: 10_000,
  maximumRecords: 2_000,
  maximumCells: 40_000,
};

export interface ExportVolumeDecision {
  recordCount: number;
  cellCount: number;
  status: 'allowed' | 'confirmation-required' | 'blocked';
}

/**
 * A warning starts at its limit, a block only above the maximum: 2,000 records with 20 columns
 * make 40,000 cells and need confirmation, while 21 columns make 42,000 and are blocked.
 */
export function decideExportVolume(recordCount: number, columnCount: number): ExportVolumeDecision {
  const { warningRecords, warningCells, maximumRecords, maximumCells } = EXPORT_VOLUME_LIMITS;
  const cellCount = recordCount * columnCount;
  const blocked = recordCount > maximumRecords || cellCount > maximumCells;
  const large = recordCount >= warningRecords || cellCount >= warningCells;
  // `blocked` goes first, because blocked volumes also count as `large`.
  return {
    recordCount,
    cellCount,
    status: blocked ? 'blocked' : large ? 'confirmation-required' : 'allowed',
  };
}
