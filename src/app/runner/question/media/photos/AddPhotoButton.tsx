/*
 * Turns a press on a button into picked photos for `onPick`. Both variants pair the visible button
 * with file inputs, which are clicked through refs. If there is a server catalogue, the press goes
 * straight to the camera input. Otherwise a phone gets a menu with camera and gallery, and other
 * screens go directly to the gallery input.
 */
import AddAPhotoIcon from '@mui/icons-material/AddAPhoto';
import { Menu, MenuItem } from '@mui/material';
import { type MouseEvent, useRef, useState } from 'react';
import { getServerCatalogue } from '../../../../../boot/selectedServer';
import { FileChooser } from '../../../../core/widgets/forms/fields/FileChooser';
import { AddFileButton } from '../AddFileButton';

interface AddPhotoButtonProps {
  disabled: boolean;
  /** Why no photo can be added; empty if one can. */
  refusal: string;
  onPick: (files: File[]) => void;
}

/** Button that adds photos: the Android app opens the camera, a browser also offers existing files. */
export function AddPhotoButton(props: AddPhotoButtonProps) {
  return getServerCatalogue() ? <AppCameraButton {...props} /> : <BrowserPhotoButton {...props} />;
}

function AppCameraButton({ disabled, refusal, onPick }: AddPhotoButtonProps) {
  const camera = useRef<HTMLInputElement>(null);
  return (
    <>
      <AddFileButton
        {...{ disabled, refusal }}
        startIcon={<AddAPhotoIcon />}
        onClick={() => camera.current?.click()}
      >
        Tirar foto
      </AddFileButton>
      <FileChooser
        ref={camera}
        data-testid="native-photo-camera"
        accept="image/*"
        capture="environment"
        onPick={onPick}
      />
    </>
  );
}

/** Matches phones, which offer a choice between camera and gallery. In landscape a phone is wide, but low. */
const PHONE = '(max-width: 599px), (pointer: coarse) and (max-height: 499px)';

/**
 * `accept` only guides the browser's file dialog and guarantees nothing about the result, so
 * picked files still have to be checked.
 */
const IMAGES = 'image/jpeg,image/png,image/webp,image/*';

function BrowserPhotoButton({ disabled, refusal, onPick }: AddPhotoButtonProps) {
  const camera = useRef<HTMLInputElement>(null);
  const gallery = useRef<HTMLInputElement>(null);
  // The button from which the menu hangs; null while the menu is closed.
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);

  function add({ currentTarget }: MouseEvent<HTMLElement>) {
    // Tested at each press, so that turning the device counts. A touch screen of 844 by 390 pixels
    // is too wide for the first condition, but its height of 390 meets the second, and the menu
    // opens.
    if (matchMedia(PHONE).matches) setAnchor(currentTarget);
    else gallery.current?.click();
  }

  function open(source: HTMLInputElement | null) {
    // Closing unmounts the menu. The file inputs are rendered outside it, so they are still there
    // to be clicked.
    setAnchor(null);
    source?.click();
  }

  return (
    <>
      <AddFileButton {...{ disabled, refusal }} startIcon={<AddAPhotoIcon />} onClick={add}>
        Adicionar foto
      </AddFileButton>
      {anchor && (
        <Menu open anchorEl={anchor} onClose={() => setAnchor(null)}>
          <MenuItem onClick={() => open(camera.current)}>Câmera</MenuItem>
          <MenuItem onClick={() => open(gallery.current)}>Galeria</MenuItem>
        </Menu>
      )}
      <FileChooser ref={camera} accept={IMAGES} capture="environment" onPick={onPick} />
      <FileChooser ref={gallery} accept={IMAGES} multiple onPick={onPick} />
    </>
  );
}
