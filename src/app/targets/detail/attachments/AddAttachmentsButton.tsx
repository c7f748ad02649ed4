/*
 * Opens the file picker from a styled button and passes the chosen files to onChoose. The button
 * clicks the FileChooser's input through a ref, so both must be rendered together. At the limit
 * the button is disabled, and the tooltip tells why.
 */
import AddIcon from '@mui/icons-material/Add';
import { Button, Tooltip } from '@mui/material';
import { useRef } from 'react';
import { FileChooser } from '../../../core/widgets/forms/fields/FileChooser';
import { TARGET_ATTACHMENT_ACCEPT } from './pendingUploads';

interface AddAttachmentsButtonProps {
  isFull: boolean;
  onChoose: (files: File[]) => void;
}

export function AddAttachmentsButton({ isFull, onChoose }: AddAttachmentsButtonProps) {
  // Null until the input is mounted, hence the optional call in the click handler.
  const picker = useRef<HTMLInputElement>(null);
  return (
    <>
      <Tooltip
        describeChild
        title={isFull ? 'O limite de anexos ativos deste Alvo foi atingido.' : 'Adicionar fotos ou arquivos'}
      >
        {/* wrapper, as a disabled button triggers no tooltip */}
        <span>
          <Button
            variant="outlined"
            startIcon={<AddIcon />}
            disabled={isFull}
            onClick={() => picker.current?.click()}
          >
            Adicionar
          </Button>
        </span>
      </Tooltip>
      <FileChooser ref={picker} multiple accept={TARGET_ATTACHMENT_ACCEPT} onPick={onChoose} />
    </>
  );
}
