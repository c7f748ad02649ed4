/*
 * Shows what became of a phone's submission: first the summary lines, then the answers and files
 * that were not taken over. Both kinds of row go through ConflictEntry, which gets its closing
 * text from an outcome table keyed by the row's decision. A decision without a text there leaves
 * the row out, so the tables also act as the filter.
 */
import { Box, Typography } from '@mui/material';
import type { PhonePackageReport } from '../../../../client/records/executionEvents';
import {
  ANSWER_OUTCOMES,
  formatComparedAnswers,
  MEDIA_OUTCOMES,
  type OptionLabels,
  summarizePhoneSubmission,
} from './phoneSubmissionTexts';

interface PhoneSubmissionDetailsProps {
  report: PhonePackageReport;
  optionLabels: OptionLabels;
}

export function PhoneSubmissionDetails({ report, optionLabels }: PhoneSubmissionDetailsProps) {
  return (
    <>
      {summarizePhoneSubmission(report).map((line) => (
        <Typography key={line} variant="body2">
          {line}
        </Typography>
      ))}
      {report.rows.map((row) => {
        // Both sides are formatted before the outcome is looked up, so this must also cope with
        // rows that end up hidden, such as 'APPLIED'.
        const { server, phone } = formatComparedAnswers(row, optionLabels);
        return (
          <ConflictEntry
            key={row.question_id}
            title={row.question_title}
            lines={[`Servidor: ${server}`, `Mobile: ${phone}`]}
            outcome={ANSWER_OUTCOMES[row.decision]}
          />
        );
      })}
      {report.media_rows.map((row) => (
        <ConflictEntry
          key={row.client_upload_id}
          title={`${row.question_title} (${row.media_type})`}
          lines={[`Arquivo Mobile: ${row.filename_sanitized}`]}
          outcome={MEDIA_OUTCOMES[row.decision]}
        />
      ))}
    </>
  );
}

interface ConflictEntryProps {
  title: string;
  /**
   * Serve as React keys, so they must differ within an entry. The prefixes "Servidor: " and
   * "Mobile: " ensure that even for equal values.
   */
  lines: string[];
  outcome: string | undefined;
}

function ConflictEntry({ title, lines, outcome }: ConflictEntryProps) {
  // An undefined outcome makes the whole expression undefined, for which React renders nothing.
  return (
    outcome && (
      <Box sx={{ mt: 1 }}>
        <Typography variant="body2" sx={{ fontWeight: 600 }}>
          {title}
        </Typography>
        {lines.map((line) => (
          <Typography key={line} variant="body2">
            {line}
          </Typography>
        ))}
        <Typography variant="caption">{outcome}</Typography>
      </Box>
    )
  );
}
