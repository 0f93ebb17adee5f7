// What makes a file one of this program's backups. The server writes it, and the browser saves and picks files by it.

export const SOFTWARE_NAME = "Kelo Rorovi";
export const BACKUP_FORMAT_KEY = "kelo-smart-accounting-backup";
/** Files of a later version are refused: an older reader would restore only the parts that it knows. */
export const BACKUP_FORMAT_VERSION = 3;
export const BACKUP_FILE_EXTENSION = "kelobackup";
export const LEGACY_BACKUP_FILE_EXTENSIONS: readonly string[] = ["kbkp"];
export const BACKUP_MIME_TYPE = "application/vnd.kelo-rorovi.backup+json";
export const LEGACY_BACKUP_MIME_TYPES: readonly string[] = ["application/x-kelo-smart-accounting-backup"];
