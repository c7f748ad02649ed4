/*
 * Maps the type of a question to a Material icon and draws it in the primary colour at one of
 * three sizes. It has no state, and the look depends on the props alone.
 */
import ArrowDropDownCircleIcon from '@mui/icons-material/ArrowDropDownCircle';
import AttachFileIcon from '@mui/icons-material/AttachFile';
import CalendarMonthIcon from '@mui/icons-material/CalendarMonth';
import CheckBoxIcon from '@mui/icons-material/CheckBox';
import DrawIcon from '@mui/icons-material/Draw';
import NotesIcon from '@mui/icons-material/Notes';
import NumbersIcon from '@mui/icons-material/Numbers';
import PhotoCameraIcon from '@mui/icons-material/PhotoCamera';
import RadioButtonCheckedIcon from '@mui/icons-material/RadioButtonChecked';
import ScheduleIcon from '@mui/icons-material/Schedule';
import ShortTextIcon from '@mui/icons-material/ShortText';
import StarIcon from '@mui/icons-material/Star';
import ToggleOnIcon from '@mui/icons-material/ToggleOn';
import type { SvgIcon } from '@mui/material';
import type { QuestionTypeCode } from '../../../form/records/formRecords';

/**
 * The `Record` type makes the compiler demand an icon for each code, so a new question type can't
 * be added without one here. The unknown type shares its icon with short text.
 */
const ICONS: Record<QuestionTypeCode, typeof SvgIcon> = {
  TEXTO_CURTO: ShortTextIcon,
  TEXTO_LONGO: NotesIcon,
  NUMERO: NumbersIcon,
  SIM_NAO: ToggleOnIcon,
  LISTA_SUSPENSA: ArrowDropDownCircleIcon,
  ESCOLHA_UNICA: RadioButtonCheckedIcon,
  MULTIPLA_ESCOLHA: CheckBoxIcon,
  FOTO: PhotoCameraIcon,
  NOTA: StarIcon,
  DATA: CalendarMonthIcon,
  HORA: ScheduleIcon,
  ASSINATURA: DrawIcon,
  ARQUIVO: AttachFileIcon,
  DESCONHECIDO: ShortTextIcon,
};

/**
 * Font sizes in pixels. They set both width and height, because a Material icon is drawn one em
 * wide and high.
 */
const SIZES = { small: 16, medium: 20, large: 26 };

interface QuestionTypeIconProps {
  type: QuestionTypeCode;
  size?: keyof typeof SIZES;
  /** Set by a chip to position its icon. */
  className?: string;
}

/** Hidden from screen readers, as the name of the type is always shown beside it. */
export function QuestionTypeIcon({ type, size = 'medium', className }: QuestionTypeIconProps) {
  const Icon = ICONS[type];
  // `&&&` overrides the colour and size that a chip gives its icon
  const look = { '&&&': { color: 'primary.main', fontSize: SIZES[size] } };
  // The class has to be passed on to the icon itself, or a chip's spacing would not reach it.
  return <Icon aria-hidden className={className} sx={look} />;
}
