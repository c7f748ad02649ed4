/*
 * Draws a table icon with a small "XLSX" badge across its lower edge, both in the same green.
 */
import TableChartIcon from '@mui/icons-material/TableChart';
import { Box } from '@mui/material';

const SPREADSHEET_GREEN = '#107C41';

export function XlsxIcon() {
  // Hidden from screen readers, so the surrounding button must carry the label. The relative
  // position anchors the badge.
  return (
    <Box component="span" aria-hidden sx={{ position: 'relative', display: 'inline-flex' }}>
      <TableChartIcon sx={{ color: SPREADSHEET_GREEN }} />
      <Box
        component="span"
        sx={{
          position: 'absolute',
          bottom: -4,
          left: '50%',
          transform: 'translateX(-50%)',
          px: '2px',
          borderRadius: '2px',
          bgcolor: SPREADSHEET_GREEN,
          color: '#fff',
          fontSize: 8,
          fontWeight: 700,
          lineHeight: '10px',
        }}
      >
        XLSX
      </Box>
    </Box>
  );
}
