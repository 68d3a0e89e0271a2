/*
 * Builds a function that shows a message box with the number of active runs and resolves to true
 * only if the user chooses to install. The box and the language are passed in, so the code needs
 * nothing from Electron at run time. The texts for each language are in the table at the end.
 */
import type { MessageBoxOptions, MessageBoxReturnValue } from 'electron'
import { type DialogTexts, resolveDialogLocale } from '../dialog-locale.ts'

/**
 * The texts of one language. `message` is a function because the wording can depend on the count.
 */
interface BusyInstallCopy {
  title: string
  installNow: string
  cancel: string
  message: (count: number) => string
  detail: string
}

/** Asks for confirmation before an update interrupts running agents. */
export function createBusyInstallPrompt(
  showMessageBox: (options: MessageBoxOptions) => Promise<Pick<MessageBoxReturnValue, 'response'>>,
  getPreferredLanguage: () => string = () => 'en',
) {
  // Looks up the language at each call, so a change applies to the next prompt.
  return async (activeTasks: number): Promise<boolean> => {
    const { installNow, cancel, title, message, detail } =
      BUSY_INSTALL_COPY[resolveDialogLocale(getPreferredLanguage())]
    // The positions in `buttons` matter: 0 installs and 1 cancels. Cancel is also the default and
    // the answer when the box is dismissed, so pressing Enter or Escape doesn't interrupt a run.
    const { response } = await showMessageBox({
      type: 'question',
      buttons: [installNow, cancel],
      defaultId: 1,
      cancelId: 1,
      title,
      message: message(activeTasks),
      detail,
    })
    // Must match the position of `installNow` in `buttons`.
    return response === 0
  }
}

export const BUSY_INSTALL_COPY: DialogTexts<BusyInstallCopy> = {
  en: {
    title: 'Install update',
    installNow: 'Install now',
    cancel: 'Cancel',
    // Gives "1 run is active" but "2 runs are active".
    message: (count) => `${count} ${count === 1 ? 'run is' : 'runs are'} active on this device.`,
    detail: 'Installing now stops the daemon and interrupts active runs.',
  },
  'zh-Hans': {
    title: '安装更新',
    installNow: '立即安装',
    cancel: '取消',
    // Chinese, Japanese and Korean nouns don't change with the number, so one sentence serves each
    // count.
    message: (count) => `本机上有 ${count} 次运行正在进行。`,
    detail: '立即安装会停止守护进程，并中断正在进行的运行。',
  },
  'zh-Hant': {
    title: '安裝更新',
    installNow: '立即安裝',
    cancel: '取消',
    message: (count) => `本機上有 ${count} 次執行正在進行。`,
    detail: '立即安裝會停止常駐程式，並中斷正在進行的執行。',
  },
  ja: {
    title: 'アップデートをインストール',
    installNow: '今すぐインストール',
    cancel: 'キャンセル',
    message: (count) => `このマシンで${count}件の実行が進行中です。`,
    detail: '今すぐインストールすると、デーモンが停止し、進行中の実行は中断されます。',
  },
  ko: {
    title: '업데이트 설치',
    installNow: '지금 설치',
    cancel: '취소',
    message: (count) => `이 컴퓨터에서 실행 ${count}회가 진행 중이에요.`,
    detail: '지금 설치하면 데몬이 중지되고 진행 중인 실행이 중단돼요.',
  },
  fr: {
    title: 'Installer la mise à jour',
    installNow: 'Installer maintenant',
    cancel: 'Annuler',
    // Noun and verb both change with the number, so the singular is a sentence of its own.
    message: (count) =>
      count === 1
        ? 'Une exécution est en cours sur cette machine.'
        : `${count} exécutions sont en cours sur cette machine.`,
    detail: 'Installer maintenant arrête le daemon et interrompt les exécutions en cours.',
  },
  es: {
    title: 'Instalar actualización',
    installNow: 'Instalar ahora',
    cancel: 'Cancelar',
    message: (count) =>
      count === 1 ? 'Hay una ejecución activa en esta máquina.' : `Hay ${count} ejecuciones activas en esta máquina.`,
    detail: 'Si la instalas ahora, se detiene el daemon y se interrumpen las ejecuciones activas.',
  },
  ru: {
    title: 'Установка обновления',
    installNow: 'Установить сейчас',
    cancel: 'Отмена',
    // The number follows a colon because Russian nouns take different forms after 1, 2 and 5.
    message: (count) => `Активные запуски на этом компьютере: ${count}.`,
    detail: 'При установке демон остановится, и активные запуски прервутся.',
  },
}
