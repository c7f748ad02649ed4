import UploadFileIcon from '@mui/icons-material/UploadFile';
import { useState } from 'react';
import { openLate } from '../../core/lateFiles';
import { lazyComponent } from '../../core/lazyComponent';
import { ActionButton } from '../../core/widgets/ActionButton';

const ExecutionImportDialog = lazyComponent(() => import('./ExecutionImportDialog'), 'ExecutionImportDialog');

export function ExecutionImportButton() {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <ActionButton
        label="Importar dados"
        onClick={() => openLate(ExecutionImportDialog, () => setIsOpen(true))}
      >
        <UploadFileIcon />
      </ActionButton>
      {isOpen && <ExecutionImportDialog onClose={() => setIsOpen(false)} />}
    </>
  );
}
