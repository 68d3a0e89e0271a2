/*
 * Builds a message box about a failed page and turns the pressed button into a decision; loading
 * the page again is left to the caller. For each failure, the preferred language selects one set
 * of texts, the failure kind selects the message, and the detail joins guidance with data for a
 * report. The dialog, the language and the application's name are passed in as functions, so the
 * prompt can run without a real window.
 */
import { app, type MessageBoxOptions, type MessageBoxReturnValue } from 'electron'
import { type DialogTexts, resolveDialogLocale } from './dialog-locale.ts'
import type { RendererFailureKind, RendererRecoveryPayload } from './renderer-recovery.ts'

/**
 * One language's texts for the dialog. Three of them are alternatives, one for each failure kind;
 * the others make up the title, the buttons and the detail.
 */
export interface ReloadPromptCopy {
  /** Contains the product's name, which is replaced by the application's own. */
  title: string
  /**
   * Label of the first button, which is also the default one.
   */
  reload: string
  /**
   * Label of the second button, which also stands for closing the dialog without a choice.
   */
  dismiss: string
  gone: string
  unresponsive: string
  /**
   * Message for the kind "preload-error".
   */
  bridge: string
  guidanceRefresh: string
  guidanceReport: string
  /**
   * Added on every system, but only for an unresponsive page, so the text itself has to say that
   * it concerns a Mac.
   */
  guidanceMacSample: string
  /**
   * Stands above the kind and the context, which are not translated.
   */
  diagnosticsHeading: string
}

/** Asks whether a failed page should be loaded again. */
export function createReloadPrompt(
  showMessageBox: (options: MessageBoxOptions) => Promise<Pick<MessageBoxReturnValue, 'response'>>,
  getPreferredLanguage: () => string = () => 'en',
  getAppName: () => string = () => app.getName(),
) {
  // If the message box rejects, so does this promise; no decision is made up in that case.
  return async (payload: RendererRecoveryPayload): Promise<'reload' | 'dismiss'> => {
    // Looked up for each prompt, so a change of language takes effect at the next failure.
    // "fr-CA", for example, leads to the texts under "fr".
    const copy = RELOAD_PROMPT_COPY[resolveDialogLocale(getPreferredLanguage())]
    // The response is an index into the buttons, so their order, the two ids and the comparison
    // below must change together. The application's name is inserted through a function because a
    // replacement string would interpret patterns such as "$&" in it.
    const { response } = await showMessageBox({
      type: 'warning',
      buttons: [copy.reload, copy.dismiss],
      defaultId: 0,
      cancelId: 1,
      title: copy.title.replace('Quorvel', () => getAppName()),
      message: rendererRecoveryMessage(payload.kind, copy),
      detail: rendererRecoveryDetail(payload, copy),
    })
    // Only button 0 reloads; any other index leaves the page as it is.
    return response === 0 ? 'reload' : 'dismiss'
  }
}

/**
 * Picks the message from a table with one entry for each kind: "preload-error", for example, gives
 * the bridge text. A new failure kind needs an entry here, or the lookup yields undefined.
 */
export function rendererRecoveryMessage(kind: RendererFailureKind, copy: ReloadPromptCopy): string {
  return { 'render-process-gone': copy.gone, unresponsive: copy.unresponsive, 'preload-error': copy.bridge }[kind]
}

/**
 * Joins the parts with line breaks; the empty string becomes the blank line between guidance and
 * report data. An unresponsive page gives seven lines, the other kinds six. With the route
 * "/login" the last line reads: context: {"desktopRoute":"/login"}. The context is written as JSON
 * on a single line, so it has to be serialisable.
 */
export function rendererRecoveryDetail({ kind, context }: RendererRecoveryPayload, copy: ReloadPromptCopy): string {
  return [
    copy.guidanceRefresh,
    copy.guidanceReport,
    ...(kind === 'unresponsive' ? [copy.guidanceMacSample] : []),
    '',
    copy.diagnosticsHeading,
    `kind: ${kind}`,
    `context: ${JSON.stringify(context)}`,
  ].join('\n')
}

/**
 * Each title must contain "Quorvel" in exactly this spelling, because the replacement is
 * case-sensitive and a title without it would be shown unchanged. Only its first occurrence is
 * replaced, and the other texts are not searched, so they must do without the name.
 */
export const RELOAD_PROMPT_COPY: DialogTexts<ReloadPromptCopy> = {
  en: {
    title: 'Quorvel needs to reload this page',
    reload: 'Reload page',
    dismiss: 'Not now',
    gone: 'This page stopped working.',
    unresponsive: 'This page is not responding.',
    bridge: 'This page could not connect to the app.',
    guidanceRefresh: 'Reload the page to go on. What was already saved stays saved.',
    guidanceReport: 'If this happens again, report it and add the details below.',
    guidanceMacSample: 'On a Mac, first take a sample of the frozen process in Activity Monitor and add it too.',
    diagnosticsHeading: 'Details for the report:',
  },
  'zh-Hans': {
    title: 'Quorvel 需要刷新此页面',
    reload: '刷新页面',
    dismiss: '暂不',
    gone: '此页面已停止工作。',
    unresponsive: '此页面没有响应。',
    bridge: '此页面未能连接到应用。',
    guidanceRefresh: '刷新页面即可继续。已保存的内容不受影响。',
    guidanceReport: '如果再次发生，可以反馈此问题，并附上下面的详细信息。',
    guidanceMacSample: '在 Mac 上，先在“活动监视器”中对无响应的进程取样，并一并附上。',
    diagnosticsHeading: '反馈用的详细信息：',
  },
  'zh-Hant': {
    title: 'Quorvel 需要重新整理此頁面',
    reload: '重新整理頁面',
    dismiss: '暫時不要',
    gone: '此頁面已停止運作。',
    unresponsive: '此頁面沒有回應。',
    bridge: '此頁面未能連線到應用程式。',
    guidanceRefresh: '重新整理頁面即可繼續。已儲存的內容不受影響。',
    guidanceReport: '如果再次發生，可以回報此問題，並附上下方的詳細資訊。',
    guidanceMacSample: '在 Mac 上，先在「活動監視器」中對沒有回應的程序取樣，並一併附上。',
    diagnosticsHeading: '回報用的詳細資訊：',
  },
  ja: {
    title: 'Quorvel：ページの再読み込みが必要です',
    reload: 'ページを再読み込み',
    dismiss: '後で',
    gone: 'このページは動作を停止しました。',
    unresponsive: 'このページは応答していません。',
    bridge: 'このページはアプリに接続できませんでした。',
    guidanceRefresh: 'ページを再読み込みすると続けられます。保存済みの内容はそのまま残ります。',
    guidanceReport: '繰り返し起きる場合は、下の詳細を添えて報告してください。',
    guidanceMacSample: 'Macでは、先にアクティビティモニタで応答しないプロセスをサンプル収集し、一緒に添えてください。',
    diagnosticsHeading: '報告用の詳細：',
  },
  ko: {
    title: 'Quorvel: 페이지 새로 고침 필요',
    reload: '페이지 새로 고침',
    dismiss: '나중에',
    gone: '이 페이지가 작동을 멈췄어요.',
    unresponsive: '이 페이지가 응답하지 않아요.',
    bridge: '이 페이지를 앱에 연결하지 못했어요.',
    guidanceRefresh: '페이지를 새로 고치면 계속할 수 있어요. 이미 저장한 내용은 그대로 있어요.',
    guidanceReport: '같은 일이 다시 생기면 아래 세부 정보와 함께 알려 주세요.',
    guidanceMacSample: 'Mac에서는 먼저 활성 상태 보기에서 멈춘 프로세스의 샘플을 추출해 함께 보내 주세요.',
    diagnosticsHeading: '신고용 세부 정보:',
  },
  ru: {
    title: 'Quorvel: нужно обновить страницу',
    reload: 'Обновить страницу',
    dismiss: 'Не сейчас',
    gone: 'Страница перестала работать.',
    unresponsive: 'Страница не отвечает.',
    bridge: 'Не удалось связать страницу с приложением.',
    guidanceRefresh: 'Обновите страницу, чтобы продолжить. Всё, что уже сохранено, останется.',
    guidanceReport: 'Если это повторится, сообщите о проблеме и приложите сведения ниже.',
    guidanceMacSample:
      'На Mac сначала снимите образец зависшего процесса в «Мониторинге системы» и приложите его тоже.',
    diagnosticsHeading: 'Сведения для сообщения:',
  },
  fr: {
    title: 'Quorvel doit actualiser cette page',
    reload: 'Actualiser la page',
    dismiss: 'Plus tard',
    gone: 'Cette page a cessé de fonctionner.',
    unresponsive: 'Cette page ne répond pas.',
    bridge: 'Cette page n’a pas pu se connecter à l’application.',
    guidanceRefresh: 'Actualisez la page pour continuer. Ce qui était déjà enregistré le reste.',
    guidanceReport: 'Si cela se reproduit, signalez-le en joignant les détails ci-dessous.',
    guidanceMacSample:
      'Sur un Mac, échantillonnez d’abord le processus bloqué dans le Moniteur d’activité et joignez le résultat.',
    diagnosticsHeading: 'Détails à joindre\u202f:',
  },
  es: {
    title: 'Quorvel necesita actualizar esta página',
    reload: 'Actualizar página',
    dismiss: 'Ahora no',
    gone: 'Esta página dejó de funcionar.',
    unresponsive: 'Esta página no responde.',
    bridge: 'Esta página no pudo conectarse con la aplicación.',
    guidanceRefresh: 'Actualiza la página para continuar. Lo que ya estaba guardado se conserva.',
    guidanceReport: 'Si vuelve a ocurrir, informa del problema y añade los detalles de abajo.',
    guidanceMacSample:
      'En un Mac, toma antes una muestra del proceso bloqueado en Monitor de Actividad y añádela también.',
    diagnosticsHeading: 'Detalles para el informe:',
  },
}
