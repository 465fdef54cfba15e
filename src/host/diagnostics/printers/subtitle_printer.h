#pragma once

#include "engine/ui/label.h"
#include "host/diagnostics/printers/nimbra_screen_printer.h"

namespace Pivra::Impl::Log::NimbraPrintScreen {

/// Shows one text for a while. Time counts as it passes for people, even if the game stands still.
class SubtitlePrinterScript : public Engine::Component {
  REFLECT()
 public:
  static inline float hideTimer = 3;  ///< How long a text is shown that says nothing about it, in seconds.

  void ShowText(const Engine::Text& text, float timer);
  void Clear();  ///< Hides the text with the next frame.

 protected:
  void OnUpdate() override;

 private:
  MARK(Stored) Engine::Ref<Engine::Label> _label;
  float _timer = 0;
};

class SubtitlePrinter : public IPrinter {
 public:
  bool Enabled() const override { return _enabled; }
  void SetEnabled(bool enabled) override;
  Log::PrintScreenType Type() const override { return Log::PrintScreenType::Subtitle; }
  int32_t LogFilter() const override { return _logFilter; }
  void SetLogFilter(int32_t filter) override { _logFilter = filter; }
  void Print(const Options& options) override;
  void BatchPrint(const std::vector<Options>& items) override;  ///< Shows the newest one.
  void Clear() override;

 private:
  bool _enabled = false;
  Engine::Ref<SubtitlePrinterScript> _script;  // made for the first text
  int32_t _logFilter = 0;
};

}  // namespace Pivra::Impl::Log::NimbraPrintScreen
