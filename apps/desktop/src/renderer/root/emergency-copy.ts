/*
 * Keeps the few texts for an invalid configuration or a crashed window in a plain constant, so
 * reading them needs no store, request or translation function. `BlockingRuntimeConfigError` takes
 * the entry for the locale that `resolveDesktopEmergencyLocale` returns and sets the file path
 * between the two halves of the description. The table is a `Record` over `Locale`, so a newly
 * supported language fails type checking until all its texts are added here.
 */
import type { Locale } from '@quorvel/core/i18n/languages.ts'

/**
 * The texts are complete strings without placeholders. Whatever varies, such as the path, is
 * placed between them by the component that shows them.
 */
interface EmergencyCopy {
  /**
   * Becomes the heading of the notice, so it has no final full stop.
   */
  configTitle: string
  /** The text in front of the configuration file's path. */
  configDescriptionBefore: string
  /**
   * The text that follows the path. The component adds no space or punctuation around the path, so
   * both halves must bring their own: English continues with ". Correct this file", while Japanese
   * starts with a space and a particle.
   */
  configDescriptionAfter: string
  /**
   * Says that this window failed, not the whole app.
   */
  crashTitle: string
  /**
   * Promises only that saved content is kept. Translations must not extend this to unsaved input,
   * because a reload discards the state of the page.
   */
  crashDescription: string
  /** Shown for an error without a message. */
  crashFallbackError: string
  /**
   * Names the action that `crashDescription` asks for, so both should use the same verb within a
   * language.
   */
  reload: string
}

/** Texts that are available even if the regular ones can't be loaded. */
export const DESKTOP_EMERGENCY_COPY: Record<Locale, EmergencyCopy> = {
  en: {
    configTitle: 'Could not load the configuration',
    configDescriptionBefore: 'The server address is read from ',
    configDescriptionAfter: '. Correct this file, then quit the app and open it again.',
    crashTitle: 'This window ran into an error',
    crashDescription: 'What you saved is safe. Reload the window to continue.',
    crashFallbackError: 'Unknown error',
    reload: 'Reload window',
  },
  'zh-Hans': {
    configTitle: '配置未能加载',
    configDescriptionBefore: '服务器地址从 ',
    configDescriptionAfter: ' 中读取。更正此文件，然后退出并重新打开应用。',
    crashTitle: '此窗口出现错误',
    crashDescription: '已保存的内容不受影响。重新加载窗口即可继续。',
    crashFallbackError: '未知错误',
    reload: '重新加载窗口',
  },
  'zh-Hant': {
    configTitle: '組態未能載入',
    configDescriptionBefore: '伺服器位址從 ',
    configDescriptionAfter: ' 讀取。更正此檔案，然後結束並重新開啟應用程式。',
    crashTitle: '此視窗發生錯誤',
    crashDescription: '已儲存的內容不受影響。重新載入視窗即可繼續。',
    crashFallbackError: '未知的錯誤',
    reload: '重新載入視窗',
  },
  ja: {
    configTitle: '構成を読み込めませんでした',
    configDescriptionBefore: 'サーバーアドレスは ',
    configDescriptionAfter: ' から読み込まれます。このファイルを修正し、アプリを終了してからもう一度開いてください。',
    crashTitle: 'このウィンドウでエラーが発生しました',
    crashDescription: '保存した内容は残っています。ウィンドウを再読み込みすると続けられます。',
    crashFallbackError: '不明なエラー',
    reload: 'ウィンドウを再読み込み',
  },
  ko: {
    configTitle: '구성을 불러오지 못했어요',
    configDescriptionBefore: '서버 주소를 읽는 파일: ',
    configDescriptionAfter: '. 이 파일을 고친 다음 앱을 종료하고 다시 열어 주세요.',
    crashTitle: '이 창에서 오류가 생겼어요',
    crashDescription: '저장한 내용은 그대로 있어요. 창을 새로 고치면 계속할 수 있어요.',
    crashFallbackError: '알 수 없는 오류',
    reload: '창 새로 고침',
  },
  ru: {
    configTitle: 'Не удалось загрузить конфигурацию',
    configDescriptionBefore: 'Адрес сервера читается из файла ',
    configDescriptionAfter: '. Исправьте этот файл, затем закройте приложение и откройте его снова.',
    crashTitle: 'В этом окне произошла ошибка',
    crashDescription: 'Всё сохранённое на месте. Чтобы продолжить, обновите окно.',
    crashFallbackError: 'Неизвестная ошибка',
    reload: 'Обновить окно',
  },
  fr: {
    configTitle: 'La configuration n’a pas pu être chargée',
    configDescriptionBefore: 'L’adresse du serveur est lue dans ',
    configDescriptionAfter: '. Corrigez ce fichier, puis quittez l’application et ouvrez-la de nouveau.',
    crashTitle: 'Une erreur est survenue dans cette fenêtre',
    crashDescription: 'Ce que vous avez enregistré est conservé. Actualisez la fenêtre pour continuer.',
    crashFallbackError: 'Erreur inconnue',
    reload: 'Actualiser la fenêtre',
  },
  es: {
    configTitle: 'No se pudo cargar la configuración',
    configDescriptionBefore: 'La dirección del servidor se lee de ',
    configDescriptionAfter: '. Corrige este archivo; después, cierra la aplicación y ábrela de nuevo.',
    crashTitle: 'Se produjo un error en esta ventana',
    crashDescription: 'Lo que guardaste se conserva. Actualiza la ventana para continuar.',
    crashFallbackError: 'Error desconocido',
    reload: 'Actualizar ventana',
  },
}
