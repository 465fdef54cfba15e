#pragma once

#include "host/diagnostics/panel/bound_control.h"
#include "host/diagnostics/panel/scroll_area.h"
#include "host/services/sys/debug_info_page.h"

namespace Lumora::Nimbra::Debugging {

/// A page that is made anew whenever it is opened, so that it shows everything as it is then.
class HIDDEN ListPage : public Engine::Component {
 protected:
  virtual void Fill(const Widgets::Widget& content) = 0;
  void MarkChanged() { _isChanged = true; }

  void OnEnable() override { MarkChanged(); }
  void OnLateUpdate() override;

 private:
  bool _isChanged = false;
};

/// The options of the present service, those of a category together.
class HIDDEN OptionsPage : public ListPage {
 protected:
  void Fill(const Widgets::Widget& content) override;
  void OnEnable() override;
  void OnDisable() override;

 private:
  void ShowValue(const Engine::Text&) { OptionControls::RefreshBelow(Owner()); }
  std::shared_ptr<IOptionsService> _service;  // while the page is open
};

/// What `Sys::Info` tells about the app and the device.
class SystemLines : public Pivra::IDebugInfoPage {
 public:
  struct Line {
    Engine::Text category, name;
    Engine::Delegate<Engine::Text()> text;
  };
  std::vector<Line> all;
  Engine::Event<> changed;

  void Add(const Engine::Text& name, const Engine::Delegate<Engine::Text()>& text,
           const Engine::Text& category) override;
  void Remove(const Engine::Text& category) override;
  void Remove(const Engine::Text& category, const Engine::Text& name) override;
};

class HIDDEN SystemPage : public ListPage {
 public:
  void SetLines(std::shared_ptr<SystemLines> lines);

 protected:
  void Fill(const Widgets::Widget& content) override;

 private:
  std::shared_ptr<SystemLines> _lines;
};

}  // namespace Lumora::Nimbra::Debugging
