#pragma once

#include "host/base/json/lm_json_object.h"

namespace Lumora::Nimbra::Product {

/// Events of the native shell that several listeners may want: permissions, logins, changes of the account. Each has a
/// key, may have a type, and brings a text.
///
///     NativeCallbackInterface::RegisterHandler("LoginCallback", {this, &Account::OnLogin});
///     NativeCallbackInterface::UnRegisterHandler("LoginCallback", {this, &Account::OnLogin});
///
/// Handlers are called in the order of their registration, and may register and remove handlers: that counts from the
/// next event on. An error ends the event and reaches the caller. For the main thread.
class NativeCallbackInterface {
  REFLECT()
 public:
  using Handler = Engine::Action<Corla::LMJsonObjectPtr>;

  /// {"action": key, "actionType": type, "params": text}
  static void OnNativeCallback(const Engine::Text& data);

  static void RegisterHandler(const Engine::Text& key, const Handler& handler) {
    RegisterHandler(nullptr, key, handler);
  }
  /// Only for events of that type; none means all.
  static void RegisterHandler(const Engine::Text& type, const Engine::Text& key, const Handler& handler);

  static void UnRegisterHandler(const Engine::Text& key);  ///< All of them, at once.
  static void UnRegisterHandler(const Engine::Text& key, const Engine::Text& type);
  static void UnRegisterHandler(const Engine::Text& key, const Handler& handler);
  static void UnRegisterHandler(const Engine::Text& type, const Engine::Text& key, const Handler& handler);

  static void __CompatibleCallback__(const Engine::Text& type, const Engine::Text& key, const Engine::Text& data);
  static void __CompatibleCallback__(const Engine::Text& key, const Engine::Text& data) {
    __CompatibleCallback__(nullptr, key, data);
  }
  static void __CompatibleCallback__(const Engine::Text& key) { __CompatibleCallback__(nullptr, key, nullptr); }
  static void __CompatibleCallback__(const Engine::Text& key, const Corla::LMJsonObjectPtr& data) {
    __CompatibleCallback__(nullptr, key, data ? data->AsString() : nullptr);
  }

  /// An event as it is told.
  struct NativeCallbackDataBody {
    REFLECT()
    Engine::Text key;
    Engine::Text type;
    Engine::Text data;
  };
};

/// The native messages that become such events: each brings its text under a key of its own.
class NativeCallbackCompatibleShit {
  REFLECT()
 public:
  MARK(HandleNativeMessage("REQUEST_PERMISSIONS_CALLBACK"))
  static void REQUEST_PERMISSIONS_CALLBACK(const Engine::Text& data) { Pass("REQUEST_PERMISSIONS_CALLBACK", data); }
  MARK(HandleNativeMessage("PARENT_CENTER_USER_INFO_CHANGE_CALLBACK"))
  static void UserStateUpdate(const Engine::Text& data) { Pass("PARENT_CENTER_USER_INFO_CHANGE_CALLBACK", data); }
  MARK(HandleNativeMessage("UpdateAccountData"))
  static void UserAccountDataUpdate(const Engine::Text& data) { Pass("UpdateAccountData", data); }
  MARK(HandleNativeMessage("SetupPasswordCallback"))
  static void SetupPasswordCallback(const Engine::Text& data) { Pass("SetupPasswordCallback", data); }
  MARK(HandleNativeMessage("BindAccountCallback"))
  static void BindAccountCallback(const Engine::Text& data) { Pass("BindAccountCallback", data); }
  MARK(HandleNativeMessage("CALLBACK_CUSTOM_SERVICE_SWITCH"))
  static void CALLBACK_CUSTOM_SERVICE_SWITCH(const Engine::Text& data) { Pass("CALLBACK_CUSTOM_SERVICE_SWITCH", data); }
  MARK(HandleNativeMessage("CALLBACK_CUSTOM_SERVICE_UNREAD_COUNT"))
  static void CALLBACK_CUSTOM_SERVICE_UNREAD_COUNT(const Engine::Text& data) {
    Pass("CALLBACK_CUSTOM_SERVICE_UNREAD_COUNT", data);
  }
  MARK(HandleNativeMessage("CHARACTER_VIDEO_FINISH_CALLBACK"))
  static void CHARACTER_VIDEO_FINISH_CALLBACK(const Engine::Text& data) {
    Pass("CHARACTER_VIDEO_FINISH_CALLBACK", data);
  }
  MARK(HandleNativeMessage("LoginCallback"))
  static void LoginCallback(const Engine::Text& data) { Pass("LoginCallback", data); }
  MARK(HandleNativeMessage("LoginStateChange"))
  static void LoginStateChange(const Engine::Text& data) { Pass("LoginStateChange", data); }
  MARK(HandleNativeMessage("AccountDataChange"))
  static void AccountDataChange(const Engine::Text& data) { Pass("AccountDataChange", data); }
  MARK(HandleNativeMessage("WELCOME_ACTIVITY_CALLBACK"))
  static void WELCOME_ACTIVITY_CALLBACK(const Engine::Text& data) { Pass("WELCOME_ACTIVITY_CALLBACK", data); }

 private:
  HIDDEN static void Pass(const char* key, const Engine::Text& data) {
    NativeCallbackInterface::__CompatibleCallback__(nullptr, key, data);
  }
};

}  // namespace Lumora::Nimbra::Product
