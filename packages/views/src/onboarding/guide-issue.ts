/*
 * Provides the title and Markdown body of an issue that explains, in four languages, how to
 * connect an agent runtime. The command blocks are built first and inserted into the translated
 * texts, so that a command shared by several languages is written once. All of this happens when
 * the module loads; guideIssue merely looks up the finished strings. The Chinese text describes
 * Kimi, and the other three describe Codex.
 */
import type { ContentLang } from '@quorvel/core/onboarding/orsa.ts'

/** The repository's address is set when a release is built. */
const installationGuide = `${import.meta.env['VITE_PUBLIC_REPOSITORY'] || 'https://quorvel.example/source'}/blob/main/docs/command-line-tool.md`

/**
 * Builds a fenced code block in which the fences and the commands are indented by three spaces.
 * That is the width of "1. ", so Markdown keeps the block inside its numbered step; without the
 * indent the block would end the list item. For example, the kimi start block becomes three lines:
 * an opening fence marked sh, the command, and a closing fence.
 */
const block = (language: string, ...lines: string[]) =>
  ['   ```' + language, ...lines.map((line) => `   ${line}`), '   ```'].join('\n')

/**
 * Split by step, because a translated sentence stands between one block and the next. The English,
 * Korean and Japanese texts use these.
 */
const codex = {
  node: block('sh', 'node --version'),
  install: block('sh', 'npm install -g @openai/codex'),
  login: block('sh', 'codex login'),
  check: block('sh', 'codex --version'),
}
/**
 * Used by the Chinese text. Installing differs between Unix and Windows, so each has its own step;
 * start and check are the same on both and follow each other in one step.
 */
const kimi = {
  unix: block('sh', 'curl -LsSf https://code.kimi.com/install.sh | bash'),
  windows: block('powershell', 'irm https://code.kimi.com/install.ps1 | iex'),
  start: block('sh', 'kimi'),
  check: block('sh', 'kimi --version'),
}
/**
 * Two commands in a single block, used by all four texts. Stop has to stay before start.
 */
const restart = block('sh', 'quorvel daemon stop', 'quorvel daemon start')

/**
 * The Record type requires an entry for each ContentLang, so a language added there does not
 * compile until it has a title here and a body below.
 */
export const INSTALL_RUNTIME_ISSUE_TITLE: Record<ContentLang, string> = {
  en: 'Connect your first agent',
  zh: '连接你的第一个智能体',
  ko: '첫 에이전트 연결하기',
  ja: '最初のエージェントを接続する',
}

/**
 * Line breaks and spaces in these template literals end up in the issue. Text and placeholders
 * therefore start at the left edge, since the blocks bring their own indent, and the sentence
 * after the restart commands has three spaces to remain part of its step. Backticks around the
 * status names are escaped, or they would end the literal. The step numbers are typed by hand, so
 * inserting a step means renumbering that language.
 */
export const INSTALL_RUNTIME_ISSUE_BODY: Record<ContentLang, string> = {
  en: `Welcome to Quorvel. This workspace is ready, and an agent can join it whenever you like.

## Plan your work meanwhile

1. Create a project for something you want to finish.
2. Create issues and move them from \`backlog\` through \`todo\` and \`in_progress\` to \`done\`.
3. Give them priorities and labels, comment on them, and subscribe to those you want to follow.
4. Find what is assigned to you, and where you are mentioned, in the inbox.

## Install a runtime for agents

A runtime is an agent program on your machine. We suggest Codex. The [installation guide](${installationGuide}) has everything in detail.

1. Codex needs Node. Check that your terminal finds it:
${codex.node}
2. Install Codex:
${codex.install}
3. Sign in:
${codex.login}
4. Check that your terminal finds Codex:
${codex.check}
5. Restart the daemon, so that it finds the new program. In the desktop application, choose Restart on any runtime of this machine, or run:
${restart}
   Closing the application is not enough: the daemon goes on in the background.
6. Open the Runtimes page and refresh it until Codex is online.
7. Choose **Set up Orsa** there.

Once a runtime is connected, the assistant Orsa can be created, and shows you around in a first chat.`,
  zh: `欢迎使用 Quorvel。这个工作区已经就绪，智能体随时可以加入。

## 在此期间先规划工作

1. 为你想完成的事情创建一个项目。
2. 创建议题，并将其从 \`backlog\` 依次移到 \`todo\`、\`in_progress\` 和 \`done\`。
3. 设置优先级和标签，发表评论，并订阅想要关注的议题。
4. 在收件箱中查看分配给你的议题和提到你的内容。

## 为智能体安装运行时

运行时是你机器上的智能体程序。我们推荐 Kimi Code CLI。详细说明请见[安装指南](${installationGuide})。

1. 如果使用 Windows，请先安装 Git Bash：Kimi Code CLI 用它来运行命令。
2. 在 Linux 或 macOS 上安装：
${kimi.unix}
3. 在 Windows PowerShell 中安装：
${kimi.windows}
4. 首次启动并登录，然后确认终端能找到它：
${kimi.start}
${kimi.check}
5. 重启守护进程，让它找到新工具。可以在桌面应用中对本机的任一运行时选择“重启”，也可以运行：
${restart}
   仅退出应用是不够的：守护进程会在后台继续运行。运行中的守护进程也会每隔几分钟检查一次新安装的工具。
6. 回到“运行时”页面并刷新，直到运行时显示为在线。
7. 在该页面选择设置 Orsa。

连接运行时后，就可以创建助手 Orsa，由它带你完成第一次体验。`,
  ko: `Quorvel에 오신 것을 환영해요. 워크스페이스가 준비됐고, 에이전트는 언제든 참여할 수 있어요.

## 그동안 작업을 계획해 보세요

1. 끝내고 싶은 일을 위한 프로젝트를 만드세요.
2. 이슈를 만들고 \`backlog\`에서 \`todo\`, \`in_progress\`, \`done\`으로 옮기세요.
3. 우선순위와 라벨을 정하고, 댓글을 달고, 지켜볼 이슈를 구독하세요.
4. 내게 배정된 이슈와 나를 언급한 글은 수신함에서 확인하세요.

## 에이전트용 런타임 설치

런타임은 내 컴퓨터의 에이전트 프로그램이에요. Codex를 권해요. 자세한 내용은 [설치 안내](${installationGuide})에 있어요.

1. Codex에는 Node가 필요해요. 터미널에서 찾을 수 있는지 확인하세요:
${codex.node}
2. Codex를 설치하세요:
${codex.install}
3. 로그인하세요:
${codex.login}
4. 터미널에서 Codex를 찾을 수 있는지 확인하세요:
${codex.check}
5. 데몬이 새 도구를 찾도록 다시 시작하세요. 데스크톱 앱에서 이 컴퓨터의 런타임 중 하나에 있는 다시 시작을 선택하거나 다음을 실행하세요:
${restart}
   앱을 닫는 것만으로는 부족해요. 데몬은 백그라운드에서 계속 실행돼요.
6. 런타임 페이지로 돌아가 Codex가 온라인이 될 때까지 새로 고치세요.
7. 그 페이지에서 Orsa 설정을 선택하세요.

런타임이 연결되면 도우미 Orsa를 만들 수 있고, Orsa가 첫 채팅에서 안내해 드려요.`,
  ja: `Quorvelへようこそ。ワークスペースの準備ができました。エージェントはいつでも参加できます。

## まずは作業を計画しましょう

1. 終わらせたいことのためにプロジェクトを作成します。
2. 課題を作成し、\`backlog\`から\`todo\`、\`in_progress\`、\`done\`へ動かします。
3. 優先度とラベルを付け、コメントし、追いたい課題を購読します。
4. 自分に割り当てられた課題とメンションは、受信トレイで確認できます。

## エージェント用のランタイムをインストールする

ランタイムは、お使いのマシン上のエージェントプログラムです。Codexをおすすめします。詳しくは[インストールガイド](${installationGuide})をご覧ください。

1. CodexにはNodeが必要です。ターミナルから見つかるか確認します：
${codex.node}
2. Codexをインストールします：
${codex.install}
3. サインインします：
${codex.login}
4. ターミナルからCodexが見つかるか確認します：
${codex.check}
5. 新しいツールが見つかるように、デーモンを再起動します。デスクトップアプリでこのマシンのいずれかのランタイムの「再起動」を選ぶか、次を実行します：
${restart}
   アプリを閉じるだけでは足りません。デーモンはバックグラウンドで動き続けます。
6. ランタイムのページに戻り、Codexがオンラインになるまで更新します。
7. そのページでOrsaの設定を選びます。

ランタイムが接続されると、アシスタントのOrsaを作成でき、最初のチャットで案内してくれます。`,
}

/**
 * A plain lookup without a fallback language: the caller must pass one of the ContentLang values,
 * or both fields would be undefined.
 */
export const guideIssue = (language: ContentLang): { title: string; description: string } => ({
  title: INSTALL_RUNTIME_ISSUE_TITLE[language],
  description: INSTALL_RUNTIME_ISSUE_BODY[language],
})
