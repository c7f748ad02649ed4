/*
 * Picks an icon and a colour for a file from the extension in its name, with a neutral pair for
 * extensions the table doesn't list.
 */
import ArticleIcon from '@mui/icons-material/Article';
import ImageIcon from '@mui/icons-material/Image';
import InsertDriveFileIcon from '@mui/icons-material/InsertDriveFile';
import PictureAsPdfIcon from '@mui/icons-material/PictureAsPdf';
import TableChartIcon from '@mui/icons-material/TableChart';
import TextSnippetIcon from '@mui/icons-material/TextSnippet';

/**
 * Entries need the dot and lower case, or the lookup won't find them.
 */
const FILE_TYPES = [
  { extensions: ['.pdf'], Icon: PictureAsPdfIcon, color: '#d32f2f' },
  { extensions: ['.doc', '.docx'], Icon: ArticleIcon, color: '#1976d2' },
  { extensions: ['.xls', '.xlsx', '.csv'], Icon: TableChartIcon, color: '#2e7d32' },
  { extensions: ['.jpg', '.jpeg', '.png', '.webp'], Icon: ImageIcon, color: '#0288d1' },
  { extensions: ['.txt'], Icon: TextSnippetIcon, color: '#757575' },
];
const OTHER_FILE = { Icon: InsertDriveFileIcon, color: '#5c6bc0' };

export function FileTypeIcon({ fileName }: { fileName: string }) {
  // Takes the last dot and what follows: "Laudo.v2.PDF" gives ".pdf". A name without a dot matches
  // no entry.
  const extension = /\.[^.]*$/.exec(fileName)?.[0].toLowerCase() ?? '';
  const { Icon, color } = FILE_TYPES.find(({ extensions }) => extensions.includes(extension)) ?? OTHER_FILE;
  return <Icon aria-hidden sx={{ color }} />;
}
