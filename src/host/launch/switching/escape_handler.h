#pragma once

#include "engine/scene/component.h"
#include "engine/scene/layered.h"
#include "host/services/cheat/cheat.h"

namespace App::Main {

class EscapeHandlingScript;

/// What the device's back key does. Whoever registered last is asked first, and may keep it to himself:
///
///     EscapeHandler::RegisterHandler([panel] { return panel && panel->Close(); });
///
/// When nobody wants it, an Android device asks whether to leave the app.
class EscapeHandler {
  REFLECT()
 public:
  using Handler = Engine::Delegate<bool()>;  ///< True when it has dealt with the key.

  /// Adds a handler. One that is registered several times is called once.
  static void RegisterHandler(const Handler& handler);
  static void UnRegisterHandler(const Handler& handler);
  /// Comes when no handler wanted the key. None brings the usual behaviour back.
  static void SetDefaultHandler(const Engine::Action<>& handler) { _defaultHandler.Set(handler); }

  static void __Startup__();  ///< Listens for the key from now on.
  /// What the key does. During a scene switch that is nothing, unless the switch has taken more than ten seconds: then the
  /// app's first sub-app starts afresh.
  static void __Trigger__();

  // What is done without a default handler: abroad the second one, elsewhere the shell's question.
  static void DefaultHandler();
  static void GoogleEscape();  ///< Back to the last module, or out with a second press in time.

 private:
  HIDDEN static void ShowToast();

  inline static std::vector<Handler> _handlers;
  inline static Engine::Layered<Engine::Action<>> _defaultHandler;
  static Engine::Ref<EscapeHandlingScript> _handlingScript;
};

/// Hears the key. A press right after another one doesn't count, so a child who taps twice by mistake stays in the app.
class EscapeHandlingScript : public Engine::Component {
  REFLECT()
 public:
  void ClickExit();

 protected:
  void OnStart() override;
  void OnUpdate() override;
  void OnDestroy() override;

 private:
  std::optional<double> _lastPress;  // by the clock for durations
  Pivra::Cheat::EntryPtr _cheat;
};

}  // namespace App::Main
