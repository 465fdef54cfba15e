#pragma once

#include "engine/core/disposable.h"
#include "engine/scene/component.h"

namespace App::Main {

/// Where a sub-app's texts come from, in the user's language. Hot code implements it.
class ILocalizable : public Engine::IDisposable {
  REFLECT()
 public:
  PROPERTY virtual Engine::Text DebugName() const = 0;
  virtual Engine::Text GetText(const Engine::Text& id, const Engine::Text& language = nullptr) = 0;
};
using ILocalizablePtr = std::shared_ptr<ILocalizable>;

/// Holds the texts of the running sub-app.
///
///     LocalizationManager::Init(texts);
///     title->SetText(LocalizationManager::GetText("welcome"));
class LocalizationManager {
  REFLECT()
 public:
  PROPERTY static const ILocalizablePtr& Current() { return _current; }
  static void SetCurrent(ILocalizablePtr value) { _current = std::move(value); }

  MARK(Sets(Current)) static void Init(const ILocalizablePtr& localizable) { _current = localizable; }
  /// The id itself, and a warning once, while there are no texts.
  static Engine::Text GetText(const Engine::Text& id, const Engine::Text& language = nullptr);
  MARK(Sets(Current)) static void ClearUp();  ///< Disposes them.

 private:
  inline static ILocalizablePtr _current;
};

/// Writes a text of the running sub-app into the label beside it.
class LocalizationText : public Engine::Component {
  REFLECT()
 public:
  PROPERTY const Engine::Text& Key() const { return _key; }

 protected:
  void OnStart() override;

 private:
  MARK(Stored) Engine::Text _key;
};

/// Nothing has to be prepared for plug-ins; sub-apps may ask for it all the same.
class PluginInitilizer {
  REFLECT()
 public:
  PROPERTY static const std::shared_ptr<PluginInitilizer>& Instance();
  void Init() {}
  void Dispose() { _instance = nullptr; }  ///< The next `Instance` is another one.

 private:
  inline static std::shared_ptr<PluginInitilizer> _instance;
};

}  // namespace App::Main
