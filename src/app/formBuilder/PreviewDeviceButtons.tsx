/*
 * Renders one toggle button for each preview size. The choice itself belongs to the parent, which
 * passes it in as `chosen` and learns of a press through `onChoose`.
 */
import DesktopWindowsIcon from '@mui/icons-material/DesktopWindowsOutlined';
import SmartphoneIcon from '@mui/icons-material/Smartphone';
import { ActionButton } from '../core/widgets/ActionButton';

/** Screen size in which a form is previewed. */
export type Device = 'Desktop' | 'Mobile';

/**
 * Needs an entry for each `Device`, as the buttons look up their icon here by device.
 */
const ICONS = { Desktop: DesktopWindowsIcon, Mobile: SmartphoneIcon };

interface PreviewDeviceButtonsProps {
  chosen: Device;
  onChoose: (device: Device) => void;
  /**
   * Gives the label of a button. Without it, the label is the device value itself, such as
   * 'Desktop'.
   */
  nameOf?: (device: Device) => string;
}

export function PreviewDeviceButtons({
  chosen,
  onChoose,
  nameOf = (device) => device,
}: PreviewDeviceButtonsProps) {
  // This array sets the order of the buttons. `as const` keeps the literal types, which `ICONS`
  // and `onChoose` require.
  return (['Desktop', 'Mobile'] as const).map((device) => {
    const Icon = ICONS[device];
    return (
      <ActionButton
        key={device}
        label={nameOf(device)}
        aria-pressed={device === chosen}
        color={device === chosen ? 'primary' : 'default'}
        onClick={() => onChoose(device)}
        // hidden on phones, where both sizes look the same
        sx={{ display: { xs: 'none', sm: 'inline-flex' } }}
      >
        <Icon />
      </ActionButton>
    );
  });
}
