#pragma once

#include "engine/scene/scene_object.h"
#include "engine/ui/layout.h"
#include "host/diagnostics/printers/nimbra_screen_printer.h"

namespace Pivra::Impl::Log::NimbraPrintScreen {

/// One line of the log on the screen.
class ContentLabel : public Engine::Component {
  REFLECT()
 public:
  void SetText(const Engine::Text& text) { _label->SetText(text); }

 private:
  MARK(Stored) Engine::Ref<Engine::Label> _label;
};

/// Keeps the newest line on top. When there are too many, the lowest line becomes the next one.
class LogPrinterScript : public Engine::Component {
  REFLECT()
 public:
  int32_t maxLines = 5;  ///< At least 1.

  void Append(const Engine::Text& text) { BatchAppend({text}); }
  void BatchAppend(std::vector<Engine::Text> texts);  ///< The last one becomes the top line.
  void Clear();
  PROPERTY bool Visible() const { return Owner()->ActiveSelf(); }
  void SetVisible(bool visible) { Owner()->SetActive(visible); }

 protected:
  void OnCreate() override;
  void OnUpdate() override;

 private:
  HIDDEN void Trim();
  HIDDEN void AddLabel();

  MARK(Stored) Engine::Ref<Engine::UiTransform> _container;
  MARK(Stored) Engine::Ref<Engine::SceneObject> _labelTemplate;
  HIDDEN std::vector<Engine::Ref<ContentLabel>> _labels;  // from the top down
  int32_t _dirty = 0;                                     // so many frames until the lines are placed anew
};

class LogPrinter : public IPrinter {
 public:
  static inline int32_t MaxLines = 12;

  bool Enabled() const override { return _enabled; }
  void SetEnabled(bool enabled) override;
  Log::PrintScreenType Type() const override { return Log::PrintScreenType::Log; }
  int32_t LogFilter() const override { return _logFilter; }
  void SetLogFilter(int32_t filter) override { _logFilter = filter; }
  void Print(const Options& options) override { BatchPrint({options}); }
  void BatchPrint(const std::vector<Options>& items) override;
  void Clear() override;

 private:
  bool _enabled = false;
  Engine::Ref<LogPrinterScript> _script;  // made when it is first switched on
  int32_t _logFilter = 0;
};

}  // namespace Pivra::Impl::Log::NimbraPrintScreen
