import UploadFileIcon from '@mui/icons-material/UploadFile';
import { useState } from 'react';
import { lazyComponent } from '../../core/lazyLoading/lazyComponent';
import { useLazyDialog } from '../../core/lazyLoading/useLazyDialog';
import { ActionButton } from '../../core/widgets/ActionButton';

const ExecutionImportDialog = lazyComponent(() => import('./ExecutionImportDialog'), 'ExecutionImportDialog');

export function ExecutionImportButton() {
  const [isOpen, setIsOpen] = useState(false);
  const dialog = useLazyDialog(ExecutionImportDialog);
  return (
    <>
      <ActionButton
        label="Importar dados"
        loading={dialog.isLoading}
        onClick={() => dialog.open(() => setIsOpen(true))}
      >
        <UploadFileIcon />
      </ActionButton>
      {isOpen && <ExecutionImportDialog onClose={() => setIsOpen(false)} />}
    </>
  );
}
