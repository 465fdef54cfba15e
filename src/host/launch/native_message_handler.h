/*
 * Translates the names of the shell's messages into the names of the handlers. Each public method
 * is an entry point that goes through Pass or Invoke, which complete the class name, to
 * InvokeMessageHandler, which does the lookup and the call. Classes and methods are named by plain
 * strings here, so renaming a handler still compiles but breaks its message at run time.
 */
#pragma once

#include "engine/core/dictionary.h"
#include "engine/scene/component.h"
#include "host/services/log/log.h"

namespace Lumora::Nimbra::Product {

/// Hears the native shell: it has a method for each of its messages, and each passes on to a static method of the class
/// that handles it. What that throws reaches the engine, which reports it.
class NativeMessageHandler : public Engine::Component {
  REFLECT()
 public:
  using Text = Engine::Text;

  NativeMessageHandler();

  // This handler lies outside Lumora.Nimbra.Product, so the full name is given directly instead of
  // through Invoke, which would add that prefix.
  void WELCOME_UI_BUS_CALLBACK() { InvokeMessageHandler("App.Launcher.VelocarHandler", "Enter", nullptr); }
  void REWARD_INCENTIVE_VIDEO_BACK(const Text& data) { Invoke("RewardVideo", "REWARD_INCENTIVE_VIDEO_BACK", data); }
  void REWARD_CALLBACK_CLOSE_NAME(const Text& data) { Invoke("RewardVideo", "REWARD_CALLBACK_CLOSE_NAME", data); }
  void SERVER_DATA_EXCHANGE_CALLBACK(const Text& data) { Invoke("LMServerDataRequest", "HandleMessageCallback", data); }
  void REQUEST_PERMISSIONS_CALLBACK(const Text& data) { Pass("REQUEST_PERMISSIONS_CALLBACK", data); }
  void PARENT_CENTER_USER_INFO_CHANGE_CALLBACK(const Text& data) { Pass("UserStateUpdate", data); }
  void UpdateAccountData(const Text& data) { Pass("UserAccountDataUpdate", data); }
  void SetupPasswordCallback(const Text& data) { Pass("SetupPasswordCallback", data); }
  void BindAccountCallback(const Text& data) { Pass("BindAccountCallback", data); }
  void CALLBACK_CUSTOM_SERVICE_SWITCH(const Text& data) { Pass("CALLBACK_CUSTOM_SERVICE_SWITCH", data); }
  void CALLBACK_CUSTOM_SERVICE_UNREAD_COUNT(const Text& data) { Pass("CALLBACK_CUSTOM_SERVICE_UNREAD_COUNT", data); }
  void CHARACTER_VIDEO_FINISH_CALLBACK(const Text& data) { Pass("CHARACTER_VIDEO_FINISH_CALLBACK", data); }
  void LoginCallback(const Text& data) { Pass("LoginCallback", data); }
  void LoginStateChange(const Text& data) { Pass("LoginStateChange", data); }
  void AccountDataChange(const Text& data) { Pass("AccountDataChange", data); }
  void WELCOME_ACTIVITY_CALLBACK(const Text& data) { Pass("WELCOME_ACTIVITY_CALLBACK", data); }
  void VERIFY_CALLBACK(const Text& data) { Invoke("ParentVerification", "VerifyCallbackNative", data); }
  void END_SPLASH(const Text& data) { Invoke("Welcome", "EndSplashScreen1", data); }
  // The lookup goes by name and ignores parameters, so the two overloads need handlers with
  // different names: EndSplashScreen1 with data, EndSplashScreen without.
  void END_SPLASH() { Invoke("Welcome", "EndSplashScreen", nullptr); }

 protected:
  void OnCreate() override;

 private:
  // Completes the class name to the form that typesDict is keyed by: "RewardVideo" becomes
  // "Lumora.Nimbra.Product.RewardVideo".
  HIDDEN void Invoke(const char* type, const char* method, const Text& data) {
    InvokeMessageHandler(fmt::format("Lumora.Nimbra.Product.{}", type), method, data);
  }
  HIDDEN void Pass(const char* method, const Text& data) { Invoke("NativeCallbackCompatibleShit", method, data); }
  void InvokeMessageHandler(const Text& typeName, const Text& methodName, const Text& data);

  std::shared_ptr<Pivra::Log::ILogger> _logger;
  // Filled once by the constructor and only read afterwards; a class has to be listed there before
  // its messages can arrive.
  HIDDEN Engine::Dictionary<Text, const Engine::TypeInfo*> typesDict;
  // Grows as messages come in. Failed lookups are not stored, so an unknown method is searched for
  // and reported again each time.
  HIDDEN Engine::Dictionary<Text, const Engine::MethodInfo*> methodsDict;  // by "type|method"
};

}  // namespace Lumora::Nimbra::Product
