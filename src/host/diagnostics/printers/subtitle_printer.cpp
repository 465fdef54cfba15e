/*
 * Shows one subtitle at a time through a script on a copy of a built-in template, made for the
 * first text. A new text replaces the one before and restarts the countdown, and when that runs
 * out the script's object is switched off until the next text.
 */
#include "host/diagnostics/printers/subtitle_printer.h"

#include "engine/content/built_in.h"
#include "engine/scene/frame.h"
#include "host/services/global_obj.h"
#include "host/services/sys/device.h"

namespace Pivra::Impl::Log::NimbraPrintScreen {

using namespace Engine;

void SubtitlePrinterScript::ShowText(const Text& text, float timer) {
  _label->SetText(text);
  _timer = timer > 0 ? timer : hideTimer;
  Owner()->SetActive(true);
}

// The tiny rest lets the next OnUpdate count down past zero and hide the object. With 0 it would
// return early and the text would stay.
void SubtitlePrinterScript::Clear() { _timer = 0.0001F; }

void SubtitlePrinterScript::OnUpdate() {
  if (_timer <= 0) return;
  _timer -= Time::UnscaledDelta();
  if (_timer <= 0) Owner()->SetActive(false);
}

void SubtitlePrinter::SetEnabled(bool enabled) {
  if (!Device::IsDebugBuild() || enabled == _enabled) return;
  _enabled = enabled;
  if (!enabled) Clear();
}

void SubtitlePrinter::Print(const Options& options) {
  if (!_enabled) return;
  if (!_script) {
    const auto made = BuiltIn::Load<SceneObject>("NimbraPrintScreen/SubtitlePrinter");
    if (!made) return;  // the console knows already
    _script = made->Copy(GlobalObj::Ins())->GetComponent<SubtitlePrinterScript>();
  }
  _script->ShowText(options.content, options.timeout);
}

// The items come oldest first, and each text replaces the last, so only the final one is worth
// printing.
void SubtitlePrinter::BatchPrint(const std::vector<Options>& items) {
  if (!items.empty()) Print(items.back());
}

void SubtitlePrinter::Clear() {
  if (_script) _script->Clear();
}

}  // namespace Pivra::Impl::Log::NimbraPrintScreen
