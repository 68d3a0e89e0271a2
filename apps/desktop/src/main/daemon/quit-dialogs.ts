/*
 * Builds the options for the two message boxes around a quit: one before the daemon is stopped,
 * one after stopping it has failed. Both builders pick the texts of the user's locale, choose
 * between a certain and an uncertain wording, and return the options without showing them. The
 * order of the buttons is a contract with the caller, which takes index 1 as consent to go on and
 * any other answer as a wish to stay.
 */
import type { MessageBoxOptions } from 'electron'
import { type DialogTexts, resolveDialogLocale } from '../dialog-locale.ts'

/**
 * The fields up to `stopAndQuit` belong to the confirmation, the rest to the failure dialog. None
 * is optional.
 */
interface QuitTexts {
  title: string
  /**
   * A function, because noun and verb change with the number in some languages. The other texts
   * are fixed.
   */
  activeRuns: (count: number) => string
  /**
   * Goes with `interruptUnknownRuns`. Both say only that runs are possible, since the count is
   * missing.
   */
  unknownRuns: string
  /**
   * Refers back to the runs counted by `activeRuns`, so it makes no sense below another message.
   */
  interruptRuns: string
  interruptUnknownRuns: string
  cancel: string
  stopAndQuit: string
  failureTitle: string
  /**
   * Goes with `cancelAfterStop`: the daemon is known to be gone although stopping it reported an
   * error.
   */
  daemonStopped: string
  /**
   * Goes with `cancelUnconfirmed`. It covers a daemon that still runs as well as one whose state
   * can't be determined.
   */
  shutdownUnknown: string
  cancelAfterStop: string
  cancelUnconfirmed: string
  cancelQuit: string
  ignoreAndQuit: string
}

/** Enter and Escape both choose the first button, which keeps the application open. */
const warning = { type: 'warning', defaultId: 0, cancelId: 0, noLink: true } as const

/**
 * Asks for confirmation before quitting stops a daemon that may be working. `activeRuns` is undefined if the
 * number is unknown.
 */
export function quitConfirmationOptions(language: string, activeRuns: number | undefined): MessageBoxOptions {
  // `labels` is declared further down. That works because it is read when the function is called,
  // after the module has loaded.
  const texts = labels[resolveDialogLocale(language)]
  return {
    ...warning,
    title: texts.title,
    message: activeRuns === undefined ? texts.unknownRuns : texts.activeRuns(activeRuns),
    detail: activeRuns === undefined ? texts.interruptUnknownRuns : texts.interruptRuns,
    buttons: [texts.cancel, texts.stopAndQuit],
  }
}

/** Asks what to do when the daemon could not be stopped for a quit. */
export function quitFailureOptions(language: string, isStopped: boolean): MessageBoxOptions {
  // `isStopped` must be true only if the daemon is confirmed to be gone. False means unknown, so
  // the texts chosen for it warn that agents may go on working.
  const texts = labels[resolveDialogLocale(language)]
  return {
    ...warning,
    title: texts.failureTitle,
    message: isStopped ? texts.daemonStopped : texts.shutdownUnknown,
    detail: isStopped ? texts.cancelAfterStop : texts.cancelUnconfirmed,
    buttons: [texts.cancelQuit, texts.ignoreAndQuit],
  }
}

/** Returns a function that picks the plural form for a number in this locale. */
const byCount = (locale: string, forms: Partial<Record<Intl.LDMLPluralRule, string>> & { other: string }) => {
  // Created once for each call of `byCount` and kept by the returned function, so showing a dialog
  // doesn't build the rules again.
  const rules = new Intl.PluralRules(locale)
  // A category without a form of its own falls back to `other`. In Russian, 1 and 21 select `one`,
  // 3 selects `few`, and 5 selects `many`, which isn't listed, so it gets "идут 5 запусков" from
  // `other`. Only the first # is replaced, so a form can show the number once.
  return (count: number) => (forms[rules.select(count)] ?? forms.other).replace('#', String(count))
}

const labels: DialogTexts<QuitTexts> = {
  en: {
    title: 'Stop the daemon and quit?',
    activeRuns: byCount('en', { one: '# run is active on this machine.', other: '# runs are active on this machine.' }),
    unknownRuns: 'Agents may be working on this machine.',
    interruptRuns: 'Stopping the daemon interrupts them.',
    interruptUnknownRuns: 'Stopping the daemon may interrupt runs.',
    cancel: 'Cancel',
    stopAndQuit: 'Stop and quit',
    failureTitle: 'Could not quit as planned',
    daemonStopped: 'The daemon has stopped, but stopping it reported an error.',
    shutdownUnknown: 'The daemon may still be running.',
    cancelAfterStop: 'If you stay, the daemon remains stopped until you start it.',
    cancelUnconfirmed: 'If you quit now, agents may go on working on this machine.',
    cancelQuit: 'Stay',
    ignoreAndQuit: 'Quit anyway',
  },
  'zh-Hans': {
    title: '停止守护进程并退出？',
    activeRuns: byCount('zh', { other: '本机上有 # 次运行正在进行。' }),
    unknownRuns: '智能体可能正在本机工作。',
    interruptRuns: '停止守护进程会中断这些运行。',
    interruptUnknownRuns: '停止守护进程可能会中断运行。',
    cancel: '取消',
    stopAndQuit: '停止并退出',
    failureTitle: '未能正常退出',
    daemonStopped: '守护进程已停止，但停止时报告了错误。',
    shutdownUnknown: '守护进程可能仍在运行。',
    cancelAfterStop: '如果留下，守护进程会保持停止，直到你启动它。',
    cancelUnconfirmed: '如果现在退出，智能体可能会继续在本机工作。',
    cancelQuit: '留下',
    ignoreAndQuit: '仍然退出',
  },
  'zh-Hant': {
    title: '停止常駐程式並結束？',
    activeRuns: byCount('zh', { other: '本機上有 # 次執行正在進行。' }),
    unknownRuns: '代理程式可能正在本機工作。',
    interruptRuns: '停止常駐程式會中斷這些執行。',
    interruptUnknownRuns: '停止常駐程式可能會中斷執行。',
    cancel: '取消',
    stopAndQuit: '停止並結束',
    failureTitle: '無法正常結束',
    daemonStopped: '常駐程式已停止，但停止時回報了錯誤。',
    shutdownUnknown: '常駐程式可能仍在執行。',
    cancelAfterStop: '如果留下，常駐程式會保持停止，直到你啟動它。',
    cancelUnconfirmed: '如果現在結束，代理程式可能會繼續在本機工作。',
    cancelQuit: '留下',
    ignoreAndQuit: '仍要結束',
  },
  ja: {
    title: 'デーモンを停止して終了しますか？',
    activeRuns: byCount('ja', { other: 'このマシンで#件の実行が進行中です。' }),
    unknownRuns: 'このマシンでエージェントが作業中かもしれません。',
    interruptRuns: 'デーモンを停止すると、これらの実行は中断されます。',
    interruptUnknownRuns: 'デーモンを停止すると、実行が中断されることがあります。',
    cancel: 'キャンセル',
    stopAndQuit: '停止して終了',
    failureTitle: '正常に終了できませんでした',
    daemonStopped: 'デーモンは停止しましたが、停止時にエラーが報告されました。',
    shutdownUnknown: 'デーモンがまだ動いているかもしれません。',
    cancelAfterStop: '終了しない場合、デーモンは起動するまで停止したままです。',
    cancelUnconfirmed: '今終了すると、エージェントがこのマシンで作業を続けることがあります。',
    cancelQuit: '終了しない',
    ignoreAndQuit: 'このまま終了',
  },
  ko: {
    title: '데몬을 중지하고 종료할까요?',
    activeRuns: byCount('ko', { other: '이 컴퓨터에서 실행 #회가 진행 중이에요.' }),
    unknownRuns: '이 컴퓨터에서 에이전트가 작업 중일 수 있어요.',
    interruptRuns: '데몬을 중지하면 이 실행이 중단돼요.',
    interruptUnknownRuns: '데몬을 중지하면 실행이 중단될 수 있어요.',
    cancel: '취소',
    stopAndQuit: '중지하고 종료',
    failureTitle: '정상적으로 종료하지 못했어요',
    daemonStopped: '데몬은 중지됐지만 중지하는 중에 오류가 보고됐어요.',
    shutdownUnknown: '데몬이 아직 실행 중일 수 있어요.',
    cancelAfterStop: '종료하지 않으면 데몬은 다시 시작할 때까지 중지된 상태로 있어요.',
    cancelUnconfirmed: '지금 종료하면 에이전트가 이 컴퓨터에서 계속 작업할 수 있어요.',
    cancelQuit: '종료 안 함',
    ignoreAndQuit: '그래도 종료',
  },
  fr: {
    title: 'Arrêter le daemon et quitter\u202f?',
    activeRuns: byCount('fr', {
      one: '# exécution est en cours sur cette machine.',
      other: '# exécutions sont en cours sur cette machine.',
    }),
    unknownRuns: 'Des agents travaillent peut-être sur cette machine.',
    interruptRuns: 'Arrêter le daemon les interrompt.',
    interruptUnknownRuns: 'Arrêter le daemon peut interrompre des exécutions.',
    cancel: 'Annuler',
    stopAndQuit: 'Arrêter et quitter',
    failureTitle: 'L’arrêt ne s’est pas passé comme prévu',
    daemonStopped: 'Le daemon est arrêté, mais une erreur a été signalée.',
    shutdownUnknown: 'Le daemon est peut-être encore en marche.',
    cancelAfterStop: 'Si vous restez, le daemon reste arrêté jusqu’à ce que vous le démarriez.',
    cancelUnconfirmed: 'Si vous quittez maintenant, des agents peuvent continuer à travailler sur cette machine.',
    cancelQuit: 'Rester',
    ignoreAndQuit: 'Quitter quand même',
  },
  es: {
    title: '¿Detener el daemon y salir?',
    activeRuns: byCount('es', {
      one: 'Hay # ejecución activa en esta máquina.',
      other: 'Hay # ejecuciones activas en esta máquina.',
    }),
    unknownRuns: 'Puede que haya agentes trabajando en esta máquina.',
    interruptRuns: 'Detener el daemon las interrumpe.',
    interruptUnknownRuns: 'Detener el daemon puede interrumpir ejecuciones.',
    cancel: 'Cancelar',
    stopAndQuit: 'Detener y salir',
    failureTitle: 'No se pudo salir como estaba previsto',
    daemonStopped: 'El daemon se ha detenido, pero avisó de un error.',
    shutdownUnknown: 'Puede que el daemon siga en marcha.',
    cancelAfterStop: 'Si te quedas, el daemon sigue detenido hasta que lo inicies.',
    cancelUnconfirmed: 'Si sales ahora, puede que los agentes sigan trabajando en esta máquina.',
    cancelQuit: 'Quedarse',
    ignoreAndQuit: 'Salir de todos modos',
  },
  ru: {
    title: 'Остановить демон и выйти?',
    activeRuns: byCount('ru', {
      one: 'На этом компьютере идёт #\u00a0запуск.',
      few: 'На этом компьютере идут #\u00a0запуска.',
      other: 'На этом компьютере идут #\u00a0запусков.',
    }),
    unknownRuns: 'Возможно, на этом компьютере работают агенты.',
    interruptRuns: 'Остановка демона их прервёт.',
    interruptUnknownRuns: 'Остановка демона может прервать запуски.',
    cancel: 'Отмена',
    stopAndQuit: 'Остановить и выйти',
    failureTitle: 'Не удалось выйти как обычно',
    daemonStopped: 'Демон остановлен, но при остановке возникла ошибка.',
    shutdownUnknown: 'Возможно, демон ещё работает.',
    cancelAfterStop: 'Если остаться, демон не будет работать, пока вы его не запустите.',
    cancelUnconfirmed: 'Если выйти сейчас, агенты могут продолжить работу на этом компьютере.',
    cancelQuit: 'Остаться',
    ignoreAndQuit: 'Всё равно выйти',
  },
}
