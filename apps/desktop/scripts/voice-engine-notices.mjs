/** The licence notices for the libraries in `resources/voice-engine`. */
export const voiceEngineNotices = `Third-party software in this directory

sherpa-onnx (sherpa-onnx.node, libsherpa-onnx-*)
https://github.com/k2-fsa/sherpa-onnx
Copyright (c) 2022-2026 Xiaomi Corporation and the sherpa-onnx authors
Licensed under the Apache License, Version 2.0
https://www.apache.org/licenses/LICENSE-2.0

ONNX Runtime (libonnxruntime*, onnxruntime*)
https://github.com/microsoft/onnxruntime
MIT License

Copyright (c) Microsoft Corporation

Permission is hereby granted, free of charge, to any person obtaining a copy
of this software and associated documentation files (the "Software"), to deal
in the Software without restriction, including without limitation the rights
to use, copy, modify, merge, publish, distribute, sublicense, and/or sell
copies of the Software, and to permit persons to whom the Software is
furnished to do so, subject to the following conditions:

The above copyright notice and this permission notice shall be included in all
copies or substantial portions of the Software.

THE SOFTWARE IS PROVIDED "AS IS", WITHOUT WARRANTY OF ANY KIND, EXPRESS OR
IMPLIED, INCLUDING BUT NOT LIMITED TO THE WARRANTIES OF MERCHANTABILITY,
FITNESS FOR A PARTICULAR PURPOSE AND NONINFRINGEMENT. IN NO EVENT SHALL THE
AUTHORS OR COPYRIGHT HOLDERS BE LIABLE FOR ANY CLAIM, DAMAGES OR OTHER
LIABILITY, WHETHER IN AN ACTION OF CONTRACT, TORT OR OTHERWISE, ARISING FROM,
OUT OF OR IN CONNECTION WITH THE SOFTWARE OR THE USE OR OTHER DEALINGS IN THE
SOFTWARE.
`
