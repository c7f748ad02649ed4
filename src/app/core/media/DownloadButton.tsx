import DownloadIcon from '@mui/icons-material/Download';
import { useBusyAction } from '../saving/useBusyAction';
import { ActionButton, type ActionButtonProps } from '../widgets/ActionButton';

interface DownloadButtonProps extends Omit<ActionButtonProps, 'onClick'> {
  /** Settles when the file has come. */
  onDownload: () => unknown;
}

/** Shows that the file is on its way: whoever sees nothing happen would press again, and get it twice. */
export function DownloadButton({ onDownload, ...button }: DownloadButtonProps) {
  const { busy, run } = useBusyAction();
  return (
    <ActionButton {...button} loading={busy} onClick={() => run(onDownload)}>
      <DownloadIcon fontSize={button.size === 'small' ? 'small' : 'medium'} />
    </ActionButton>
  );
}
