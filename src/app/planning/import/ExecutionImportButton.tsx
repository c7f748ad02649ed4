import UploadFileIcon from '@mui/icons-material/UploadFile';
import { Suspense, useState } from 'react';
import { lazyComponent } from '../../core/lazyComponent';
import { ActionButton } from '../../core/widgets/ActionButton';

const ExecutionImportDialog = lazyComponent(() => import('./ExecutionImportDialog'), 'ExecutionImportDialog');

export function ExecutionImportButton() {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <ActionButton label="Importar dados" onClick={() => setIsOpen(true)}>
        <UploadFileIcon />
      </ActionButton>
      {isOpen && (
        <Suspense>
          <ExecutionImportDialog onClose={() => setIsOpen(false)} />
        </Suspense>
      )}
    </>
  );
}
