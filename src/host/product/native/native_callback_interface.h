#pragma once

#include "host/base/json/lm_json_object.h"

namespace Lumora::Nimbra::Product {

/// Passes events of the native shell, such as permissions and logins, to any number of handlers. Each event has a key
/// and a text, and may have a type.
///
///     NativeCallbackInterface::RegisterHandler("LoginCallback", {this, &Account::OnLogin});
///     NativeCallbackInterface::UnRegisterHandler("LoginCallback", {this, &Account::OnLogin});
///
/// Handlers are called in the order in which they were registered. A handler may register and remove others, which
/// takes effect with the next event. When a handler throws, the others aren't called and the caller gets the error. Use
/// it on the main thread only.
class NativeCallbackInterface {
  REFLECT()
 public:
  using Handler = Engine::Action<Corla::LMJsonObjectPtr>;

  /// Raises an event. `data` has the form {"action": key, "actionType": type, "params": text}.
  static void OnNativeCallback(const Engine::Text& data);

  static void RegisterHandler(const Engine::Text& key, const Handler& handler) {
    RegisterHandler(nullptr, key, handler);
  }
  /// Registers a handler for the events with this key and this type. None stands for all types.
  static void RegisterHandler(const Engine::Text& type, const Engine::Text& key, const Handler& handler);

  static void UnRegisterHandler(const Engine::Text& key);  ///< Removes all handlers of a key.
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

/// The native messages that are passed on as such events. Each kind of message has a key of its own.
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
