/*
 * Offers the camera and the gallery as two buttons in a dialog at the bottom of the screen, and
 * hands one picture to the parent. A button closes the sheet first and then clicks its own file
 * input, whose choice arrives later through `take`. The open state belongs to the parent, so
 * closing only works if `onClose` changes `open`.
 */
import PhotoCameraIcon from '@mui/icons-material/PhotoCamera';
import PhotoLibraryIcon from '@mui/icons-material/PhotoLibrary';
import { Box, Button, Divider, Slide, type SlideProps } from '@mui/material';
import { useRef } from 'react';
import { BaseDialog } from '../../../core/widgets/dialogs/BaseDialog';
import { FileChooser } from '../../../core/widgets/forms/fields/FileChooser';

interface PhotoSourceSheetProps {
  open: boolean;
  onClose: () => void;
  onPick: (picture: File) => void;
}

/** Lets the user take a new photo or choose one from the gallery. */
export function PhotoSourceSheet({ open, onClose, onPick }: PhotoSourceSheetProps) {
  const camera = useRef<HTMLInputElement>(null);
  const gallery = useRef<HTMLInputElement>(null);

  // The click must stay in the same synchronous run as the button's event, because browsers open a
  // file picker only in response to a user's action; awaiting something before it could block the
  // picker. With a null ref, the sheet just closes.
  function openPicker(picker: HTMLInputElement | null) {
    onClose();
    picker?.click();
  }

  // Takes the first file only. An empty list leaves `picture` undefined, so `onPick` isn't called.
  const take = ([picture]: File[]) => picture && onPick(picture);

  const buttonStyle = { flex: 1, flexDirection: 'column', gap: 0.5, py: 2 };
  return (
    <>
      {/* outside the dialog: it is already closed when the user has chosen a picture, but these inputs must still exist */}
      <FileChooser ref={camera} accept="image/*" capture="user" onPick={take} />
      <FileChooser ref={gallery} accept="image/*" onPick={take} />
      <BaseDialog
        open={open}
        onClose={onClose}
        slots={{ transition: SlideUpTransition }}
        slotProps={{
          paper: {
            'aria-label': 'Escolher foto',
            sx: { width: '100%', maxWidth: 340, m: 2, mb: 'calc(16px + env(safe-area-inset-bottom))' },
          },
        }}
        sx={{ '& .MuiDialog-container': { alignItems: 'end' } }}
      >
        <Box sx={{ width: 36, height: 4, mx: 'auto', my: 1, borderRadius: 2, bgcolor: 'grey.400' }} />
        <Box sx={{ display: 'flex', gap: 1, p: 1 }}>
          <Button autoFocus onClick={() => openPicker(camera.current)} sx={buttonStyle}>
            <PhotoCameraIcon />
            Câmera
          </Button>
          <Divider orientation="vertical" flexItem />
          <Button onClick={() => openPicker(gallery.current)} sx={buttonStyle}>
            <PhotoLibraryIcon />
            Galeria
          </Button>
        </Box>
      </BaseDialog>
    </>
  );
}

/**
 * Defined at module level because a component created during rendering would be a new type each
 * time, and React would remount the dialog's content.
 */
function SlideUpTransition(props: SlideProps) {
  return <Slide {...props} direction="up" />;
}
