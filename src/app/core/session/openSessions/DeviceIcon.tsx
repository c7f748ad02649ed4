import ComputerIcon from '@mui/icons-material/Computer';
import SmartphoneIcon from '@mui/icons-material/Smartphone';
import { isMobileDeviceLabel } from './sessionDescription';

/** Phone or computer, guessed from the server's name for the device. */
export function DeviceIcon({ device }: { device: string }) {
  return isMobileDeviceLabel(device) ? <SmartphoneIcon color="action" /> : <ComputerIcon color="action" />;
}
