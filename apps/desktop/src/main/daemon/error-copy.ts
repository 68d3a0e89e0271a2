/*
 * Holds the wording for refused or failed daemon actions in eight languages and picks the set for
 * one of them. The caller's language string goes through resolveDialogLocale, and its result is
 * the key into the table, so the raw string is never used for the lookup. One interface gives the
 * languages the same nine fields. The start, stop and restart code puts some of these texts into
 * the error field of its results.
 */
import { type DialogTexts, resolveDialogLocale } from '../dialog-locale.ts'

/** The texts that a page shows when a daemon action was refused or failed. */
export interface DaemonErrorCopy {
  /**
   * Returned while the manager is held for an update. That check runs before the one for quitting,
   * so this text wins when both hold.
   */
  updateInProgress: string
  /**
   * Refuses a start or restart once the manager is quitting.
   */
  appQuitting: string
  /**
   * Given by both start and stop when resolveCliBinary finds no tool, before the daemon state is
   * changed.
   */
  cliNotInstalled: string
  /**
   * Given by a start that has found the tool but gets no profile from ensureActiveProfile. A stop
   * in that position reports success instead.
   */
  waitingServiceAddress: string
  /**
   * Only a recovery start ends with this text: the daemon is no longer wanted, an external one was
   * observed, or the active profile is a different one by now.
   */
  recoverySuperseded: string
  logFileNotFound: string
  cliNotAvailable: string
  couldNotStopDaemon: string
  failedToRestartDaemon: string
}

/**
 * Reads the table at call time, so it may stand above the constant it uses. Calling it while this
 * module is still loading would throw.
 */
export const getDaemonErrorCopy = (language: string): Readonly<DaemonErrorCopy> =>
  DAEMON_ERROR_COPY[resolveDialogLocale(language)]

/**
 * The keys must match what resolveDialogLocale returns. A new text needs a field in the interface
 * and an entry in all eight languages.
 */
export const DAEMON_ERROR_COPY: DialogTexts<DaemonErrorCopy> = {
  en: {
    updateInProgress: 'An update is being installed. Try again shortly.',
    appQuitting: 'Application is quitting.',
    cliNotInstalled: 'Quorvel CLI is not installed.',
    waitingServiceAddress: 'Waiting for the service address.',
    recoverySuperseded: 'Daemon recovery was superseded.',
    logFileNotFound: 'Log file not found yet.',
    cliNotAvailable: 'Quorvel CLI is not available.',
    couldNotStopDaemon: 'Could not stop the daemon.',
    failedToRestartDaemon: 'Failed to restart daemon.',
  },
  'zh-Hans': {
    updateInProgress: '正在安装更新，请稍后重试。',
    appQuitting: '应用正在退出。',
    cliNotInstalled: '尚未安装 Quorvel CLI。',
    waitingServiceAddress: '正在等待服务地址。',
    recoverySuperseded: '守护进程的恢复已被其他操作取代。',
    logFileNotFound: '还没有日志文件。',
    cliNotAvailable: 'Quorvel CLI 不可用。',
    couldNotStopDaemon: '无法停止守护进程。',
    failedToRestartDaemon: '无法重启守护进程。',
  },
  'zh-Hant': {
    updateInProgress: '正在安裝更新，請稍後再試。',
    appQuitting: '應用程式正在結束。',
    cliNotInstalled: '尚未安裝 Quorvel CLI。',
    waitingServiceAddress: '正在等待服務位址。',
    recoverySuperseded: '常駐程式的復原已被其他操作取代。',
    logFileNotFound: '還沒有記錄檔。',
    cliNotAvailable: 'Quorvel CLI 無法使用。',
    couldNotStopDaemon: '無法停止常駐程式。',
    failedToRestartDaemon: '無法重新啟動常駐程式。',
  },
  ja: {
    updateInProgress: 'アップデートをインストール中です。少し待ってからもう一度お試しください。',
    appQuitting: 'アプリを終了しています。',
    cliNotInstalled: 'Quorvel CLI がインストールされていません。',
    waitingServiceAddress: 'サービスのアドレスを待っています。',
    recoverySuperseded: 'デーモンの復旧は別の操作に置き換えられました。',
    logFileNotFound: 'ログファイルはまだありません。',
    cliNotAvailable: 'Quorvel CLI を利用できません。',
    couldNotStopDaemon: 'デーモンを停止できませんでした。',
    failedToRestartDaemon: 'デーモンを再起動できませんでした。',
  },
  ko: {
    updateInProgress: '업데이트를 설치하고 있어요. 잠시 후 다시 시도해 주세요.',
    appQuitting: '앱을 종료하고 있어요.',
    cliNotInstalled: 'Quorvel CLI가 설치되어 있지 않아요.',
    waitingServiceAddress: '서비스 주소를 기다리고 있어요.',
    recoverySuperseded: '데몬 복구가 다른 작업으로 대체되었어요.',
    logFileNotFound: '아직 로그 파일이 없어요.',
    cliNotAvailable: 'Quorvel CLI를 사용할 수 없어요.',
    couldNotStopDaemon: '데몬을 중지하지 못했어요.',
    failedToRestartDaemon: '데몬을 다시 시작하지 못했어요.',
  },
  fr: {
    updateInProgress: 'Une mise à jour est en cours d’installation. Réessayez dans un instant.',
    appQuitting: 'L’application est en train de se fermer.',
    cliNotInstalled: 'Quorvel CLI n’est pas installé.',
    waitingServiceAddress: 'En attente de l’adresse du service.',
    recoverySuperseded: 'Une autre action a remplacé la relance du daemon.',
    logFileNotFound: 'Il n’y a pas encore de journal.',
    cliNotAvailable: 'Quorvel CLI n’est pas disponible.',
    couldNotStopDaemon: 'Impossible d’arrêter le daemon.',
    failedToRestartDaemon: 'Impossible de redémarrer le daemon.',
  },
  es: {
    updateInProgress: 'Se está instalando una actualización. Inténtalo de nuevo en un momento.',
    appQuitting: 'La aplicación se está cerrando.',
    cliNotInstalled: 'Quorvel CLI no está instalado.',
    waitingServiceAddress: 'Esperando la dirección del servicio.',
    recoverySuperseded: 'Otra acción sustituyó la recuperación del daemon.',
    logFileNotFound: 'Todavía no hay archivo de registro.',
    cliNotAvailable: 'Quorvel CLI no está disponible.',
    couldNotStopDaemon: 'No se pudo detener el daemon.',
    failedToRestartDaemon: 'No se pudo reiniciar el daemon.',
  },
  ru: {
    updateInProgress: 'Устанавливается обновление. Повторите попытку чуть позже.',
    appQuitting: 'Приложение завершает работу.',
    cliNotInstalled: 'Quorvel CLI не установлен.',
    waitingServiceAddress: 'Ожидается адрес сервиса.',
    recoverySuperseded: 'Восстановление демона прервано другим действием.',
    logFileNotFound: 'Файла журнала пока нет.',
    cliNotAvailable: 'Quorvel CLI недоступен.',
    couldNotStopDaemon: 'Не удалось остановить демон.',
    failedToRestartDaemon: 'Не удалось перезапустить демон.',
  },
}
