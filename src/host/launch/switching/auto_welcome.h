#pragma once

#include "host/lifecycle/sub_app.h"
#include "host/product/welcome/welcome.h"

namespace App::Main {

/// Shows the product's welcome screen whenever the user is at the first entry of the sub-app that the app began with, and
/// hides it when a scene switch leads elsewhere. Its two middlewares belong into every switch.
class AutoWelcome {
  REFLECT()
 public:
  enum class EnterMode {
    Normal,
    Skip,  ///< The product layer goes through the welcome without showing it.
    Disabled
  };
  using WelcomeOptionsPtr = Lumora::Nimbra::Product::WelcomeOptionsPtr;

  inline static bool disabled = false;

  MARK(Sets(_enterMode)) static void SetEnterMode(EnterMode mode) { _enterMode = mode; }
  static void ConfigureWelcomeOptions(const Engine::Action<WelcomeOptionsPtr>& configure);
  static void Init(const SubAppPtr& subApp);  ///< Called before the first sub-app starts.
  static bool CheckDisabled() { return disabled || _enterMode == EnterMode::Disabled; }

  static void TryEnter(const Engine::Text& resKey);  ///< Called with the scene that a switch has led to.
  static void TryLeave(const Engine::Text& resKey);  ///< Called with the scene that a switch is about to load.

 private:
  HIDDEN static bool IsInDefaultSubApp();

  PROPERTY inline static EnterMode _enterMode = EnterMode::Normal;
  inline static Engine::Text _defaultResKey;
  inline static bool _welcomeEntered = false;
  inline static Engine::Text _defaultSubAppId;
  inline static const WelcomeOptionsPtr _options = std::make_shared<Lumora::Nimbra::Product::WelcomeOptions>();
};

class AutoWelcomeEnterMiddleware : public Pivra::Scene::ISwitchSceneMiddleware {
  REFLECT()
 public:
  Pivra::Scene::MiddlewareProcessPhase ProcessPhase() const override {
    return Pivra::Scene::MiddlewareProcessPhase::Complete;
  }
  bool IsAsyncProcess() const override { return false; }
  void Process(const Pivra::Scene::ISwitchSessionPtr& session) override {
    AutoWelcome::TryEnter(session->TargetScene());
  }
  Engine::Task<> ProcessAsync(Pivra::Scene::ISwitchSessionPtr) override { throw Engine::NotSupportedException(); }
};

class AutoWelcomeLeaveMiddleware : public Pivra::Scene::ISwitchSceneMiddleware {
  REFLECT()
 public:
  Pivra::Scene::MiddlewareProcessPhase ProcessPhase() const override {
    return Pivra::Scene::MiddlewareProcessPhase::BeforeLoadTarget;
  }
  bool IsAsyncProcess() const override { return false; }
  void Process(const Pivra::Scene::ISwitchSessionPtr& session) override;
  Engine::Task<> ProcessAsync(Pivra::Scene::ISwitchSessionPtr) override { throw Engine::NotSupportedException(); }
};

}  // namespace App::Main
