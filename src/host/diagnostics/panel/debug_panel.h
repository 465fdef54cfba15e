#pragma once

#include "engine/ui/event_system.h"
#include "host/diagnostics/panel/pages.h"

namespace Lumora::Nimbra::Debugging {

enum class DebugPage { Options, SubOptions, System };

/// What a developer has at hand while the app runs: options, mostly cheats, and what is known of the app and the device.
/// A small tab at the upper edge of the screen opens it.
///
///     if (auto panel = DebugPanel::Current()) {      // there is none in release builds
///       OptionControls::AddAction(panel->NewSubOptions(), "Reset", [] { ... });
///       panel->Open(DebugPage::SubOptions);
///     }
class HIDDEN DebugPanel : public Engine::Component {
 public:
  static Engine::Ref<DebugPanel> Start();  ///< The start of a debug build calls this. Repeats do no harm.
  static Engine::Ref<DebugPanel> Current() { return _current; }

  bool IsVisible() const { return _window->ActiveSelf(); }
  void SetVisible(bool visible);
  void Open(DebugPage page);
  /// Raised with the panel, and whether it is visible now.
  Engine::Event<Engine::Ref<DebugPanel>, bool> VisibilityChanged;

  /// Empties the page of sub-options, and gives a layout for controls from `OptionControls`. They flow: as many stand beside
  /// each other as there is room for.
  Widgets::Widget NewSubOptions();

 protected:
  void OnCreate() override;
  void OnUpdate() override;
  void OnDestroy() override;

 private:
  struct Page {
    Widgets::Widget tab, content;
  };
  void AddPage(const Engine::Text& caption, const Widgets::Widget& content);
  void Turn(size_t page);
  void LeaveEventsToTheScene() { _events->SetEnabled(false); }

  static inline Engine::Ref<DebugPanel> _current;
  Widgets::Widget _handle, _window, _tabs;
  std::vector<Page> _pages;
  const std::shared_ptr<SystemLines> _lines = std::make_shared<SystemLines>();
  Engine::Ref<Engine::EventSystem> _events;  // for scenes that have none
};

}  // namespace Lumora::Nimbra::Debugging
