/*
 * Shows log lines on the screen and reuses their labels. LogPrinter loads the script's object when
 * it is first switched on, and from then on only shows or hides it, so the lines outlast switching
 * off. LogPrinterScript keeps _labels and the children of the container in the same order.
 */
#include "host/diagnostics/printers/log_printer.h"

#include <algorithm>

#include "engine/content/built_in.h"
#include "host/services/global_obj.h"
#include "host/services/sys/device.h"

namespace Pivra::Impl::Log::NimbraPrintScreen {

using namespace Engine;

void LogPrinterScript::OnCreate() { maxLines = std::max(maxLines, 1); }

void LogPrinterScript::Trim() {
  while (_labels.size() > static_cast<size_t>(maxLines)) {
    Destroy(_labels.back()->Owner());
    _labels.pop_back();
  }
}

void LogPrinterScript::AddLabel() {
  const Ref<SceneObject> line = _labelTemplate->Copy(_container->Owner());
  line->SetSiblingIndex(0);
  line->SetActive(true);
  _labels.insert(_labels.begin(), line->GetComponentInChildren<ContentLabel>());
}

void LogPrinterScript::BatchAppend(std::vector<Text> texts) {
  const auto most = static_cast<size_t>(maxLines);
  if (texts.size() > most) texts.erase(texts.begin(), texts.end() - static_cast<ptrdiff_t>(most));
  // The limit may have been lowered since the last batch.
  Trim();
  for (const Text& text : texts) {
    if (_labels.size() < most) {
      AddLabel();
    } else {
      // The lowest label moves to the front and takes the new text: with room for three, c, b, a
      // becomes d, c, b. This needs at least one label, hence a maxLines of 1 or more.
      std::ranges::rotate(_labels, _labels.end() - 1);
      _labels.front()->Owner()->SetSiblingIndex(0);
    }
    _labels.front()->SetText(text);
  }
  _dirty = 2;
}

void LogPrinterScript::Clear() {
  for (const Ref<ContentLabel>& label : _labels) Destroy(label->Owner());
  _labels.clear();
}

void LogPrinterScript::OnUpdate() {
  if (_dirty == 0) return;
  --_dirty;
  // This comes in the second update after a batch; another batch before then starts the count
  // again.
  if (_dirty == 0) Layout::MarkForRebuild(_container);
}

void LogPrinter::SetEnabled(bool enabled) {
  if (!Device::IsDebugBuild() || enabled == _enabled) return;
  _enabled = enabled;
  if (_script) return _script->SetVisible(enabled);
  if (!enabled) return;
  // If nothing can be loaded, BatchPrint drops its items, and switching off and on again makes
  // another attempt.
  if (const auto made = BuiltIn::Load<SceneObject>("NimbraPrintScreen/LogPrinter")) {
    _script = made->Copy(GlobalObj::Ins())->GetComponent<LogPrinterScript>();
  }
}

void LogPrinter::BatchPrint(const std::vector<Options>& items) {
  if (!_script || !_enabled) return;
  std::vector<Text> texts;
  for (const Options& item : items) texts.push_back(item.content);
  _script->maxLines = MaxLines;
  _script->BatchAppend(std::move(texts));
}

void LogPrinter::Clear() {
  if (_script) _script->Clear();
}

}  // namespace Pivra::Impl::Log::NimbraPrintScreen
