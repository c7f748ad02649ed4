import DownloadIcon from '@mui/icons-material/Download';
import { useBusyAction } from '../saving/useBusyAction';
import { ActionButton, type ActionButtonProps } from '../widgets/ActionButton';

interface DownloadButtonProps extends Omit<ActionButtonProps, 'onClick'> {
  /** Must return a promise that settles when the download has ended. */
  onDownload: () => unknown;
}

/** Shows a spinner during the download: without it, users would press again and get the file twice. */
export function DownloadButton({ onDownload, ...button }: DownloadButtonProps) {
  const { busy, run } = useBusyAction();
  return (
    <ActionButton {...button} loading={busy} onClick={() => run(onDownload)}>
      <DownloadIcon fontSize={button.size === 'small' ? 'small' : 'medium'} />
    </ActionButton>
  );
}
