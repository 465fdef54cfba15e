/*
 * Exercises the registry that passes the shell's callbacks on to handlers by key and, optionally,
 * by type. A callback comes in as a JSON body through OnNativeCallback, directly through
 * __CompatibleCallback__, or as a message of the shell, and ends at the same handlers each time.
 * Handlers write into one list, and Heard() returns and empties it, so each expectation covers the
 * events since the last. Much of the rest concerns handlers that change the registry, throw or
 * call back in while an event is running.
 */
#include "host/product/native/native_callback_interface.h"

#include "host/product/product_app.h"

namespace Lumora::Nimbra::Product {
namespace {

using Callbacks = NativeCallbackInterface;
using Corla::LMJsonObjectPtr;

class NativeCallbacks : public ProductApp {
 protected:
  // The name is copied into the handler, which may run long after this call. Without data only the
  // name is noted, so "all" means no data and "all:" would mean an empty text.
  Callbacks::Handler Note(const std::string& name) {
    return [=, this](const LMJsonObjectPtr& data) {
      const Text text = data->AsString();
      heard.push_back(name + (text == nullptr ? "" : ":" + text));
    };
  }
  Lines Heard() { return std::exchange(heard, {}); }

  Lines heard;
};

TEST_F(NativeCallbacks, ReachTheHandlersOfTheirKeyAndType) {
  Callbacks::RegisterHandler("k", Note("all"));
  Callbacks::RegisterHandler("a", "k", Note("a"));
  Callbacks::RegisterHandler("b", "k", Note("b"));
  // The params are JSON written as a text inside the JSON, and handlers get that text. Those
  // registered for the key alone hear it before those for the type.
  Callbacks::OnNativeCallback(R"({"action":"k","actionType":"a","params":"{\"x\":1}"})");
  EXPECT_THAT(Heard(), ElementsAre(R"(all:{"x":1})", R"(a:{"x":1})"));
  // No handler has type c, but the one without a type hears every type of its key. Missing params
  // are allowed.
  Callbacks::OnNativeCallback(R"({"action":"k","actionType":"c"})");
  EXPECT_THAT(Heard(), ElementsAre("all"));
  // Without a type the handlers for a and b stay silent.
  Callbacks::__CompatibleCallback__("k", Text("plain"));
  EXPECT_THAT(Heard(), ElementsAre("all:plain"));
  Callbacks::__CompatibleCallback__("other");
  EXPECT_THAT(Heard(), IsEmpty());
}

TEST_F(NativeCallbacks, RefuseWhatIsNoCallback) {
  Callbacks::RegisterHandler("k", Note("all"));
  // Each stage has its own error: empty, not JSON, and JSON of the wrong shape. The last case has
  // an action but no actionType, and both are required.
  const std::pair<const char*, const char*> cases[] = {
      {"", "Error: NCI: 传参为空!"},
      {"{", "Error: NCI: 传参无法解析json!"},
      {"[]", "Error: NCI: 传参未遵循DataBody格式!"},
      {R"({"action":"k"})", "Error: NCI: 传参未遵循DataBody格式!"}};
  for (const auto& [body, error] : cases) {
    Callbacks::OnNativeCallback(body);
    EXPECT_EQ(console.Take().back(), error);
  }
  EXPECT_THAT(heard, IsEmpty());
  EXPECT_THROW(Callbacks::RegisterHandler("k", nullptr), ArgumentNullException);
  EXPECT_THROW(Callbacks::RegisterHandler("", Note("x")), ArgumentNullException);
}

TEST_F(NativeCallbacks, HandlersMayChangeTheRegistry) {
  Callbacks::Handler once, late = Note("late");
  // Captured by reference because the handler has to name itself to be removed.
  once = [&](const LMJsonObjectPtr&) {
    heard.push_back("once");
    Callbacks::UnRegisterHandler("k", once);
    Callbacks::RegisterHandler("k", late);
  };
  Callbacks::RegisterHandler("k", once);
  Callbacks::RegisterHandler("k", Note("always"));
  Callbacks::__CompatibleCallback__("k");
  // An event runs over the handlers that were there when it began. The removal doesn't make it
  // skip "always", and "late" has to wait for the next event.
  EXPECT_THAT(Heard(), ElementsAre("once", "always"));
  Callbacks::__CompatibleCallback__("k");
  EXPECT_THAT(Heard(), ElementsAre("always", "late"));

  Callbacks::UnRegisterHandler("k");
  // Even removing all handlers of the key lets the running event finish, so "still there" is heard
  // once; the second event finds nobody.
  Callbacks::RegisterHandler("k", [](const LMJsonObjectPtr&) { Callbacks::UnRegisterHandler("k"); });
  Callbacks::RegisterHandler("k", Note("still there"));
  Callbacks::__CompatibleCallback__("k");
  Callbacks::__CompatibleCallback__("k");
  EXPECT_THAT(Heard(), ElementsAre("still there"));
}

TEST_F(NativeCallbacks, AnErrorEndsTheEventAndNothingElse) {
  Callbacks::RegisterHandler("a", "k", [this](const LMJsonObjectPtr&) {
    // Registered before the throw, and kept despite it. The next event reaches it, which shows
    // that the error left the registry usable.
    Callbacks::RegisterHandler("k", Note("new"));
    throw InvalidOperationException("out of order");
  });
  EXPECT_THROW(Callbacks::__CompatibleCallback__("a", "k", nullptr), InvalidOperationException);
  Callbacks::__CompatibleCallback__("k");
  EXPECT_THAT(Heard(), ElementsAre("new"));

  int depth = 0;
  Callbacks::RegisterHandler("k", [&](const LMJsonObjectPtr&) {
    ++depth;
    Callbacks::__CompatibleCallback__("k");
  });
  // Events may nest, but not without end: the handler runs 255 levels deep, and the next call
  // throws instead of exhausting the real stack.
  EXPECT_THROW(Callbacks::__CompatibleCallback__("k"), StackOverflowException);
  EXPECT_EQ(depth, 255);
}

TEST_F(NativeCallbacks, CarryTheShellsMessages) {
  const std::pair<const char*, const char*> messages[] = {
      {"REQUEST_PERMISSIONS_CALLBACK", "REQUEST_PERMISSIONS_CALLBACK"},
      {"PARENT_CENTER_USER_INFO_CHANGE_CALLBACK", "PARENT_CENTER_USER_INFO_CHANGE_CALLBACK"},
      {"UpdateAccountData", "UpdateAccountData"},
      {"SetupPasswordCallback", "SetupPasswordCallback"},
      {"BindAccountCallback", "BindAccountCallback"},
      {"CALLBACK_CUSTOM_SERVICE_SWITCH", "CALLBACK_CUSTOM_SERVICE_SWITCH"},
      {"CALLBACK_CUSTOM_SERVICE_UNREAD_COUNT", "CALLBACK_CUSTOM_SERVICE_UNREAD_COUNT"},
      {"CHARACTER_VIDEO_FINISH_CALLBACK", "CHARACTER_VIDEO_FINISH_CALLBACK"},
      {"LoginCallback", "LoginCallback"},
      {"LoginStateChange", "LoginStateChange"},
      {"AccountDataChange", "AccountDataChange"},
      {"WELCOME_ACTIVITY_CALLBACK", "WELCOME_ACTIVITY_CALLBACK"}};
  for (const auto& [message, key] : messages) {
    // Kept in a variable, since the same handler is needed again to unregister it.
    const auto handler = Note(key);
    Callbacks::RegisterHandler(key, handler);
    Send(fmt::format("{} data", message));
    // A message without data must arrive too, and is noted as the bare key.
    Send(message);
    EXPECT_THAT(Heard(), ElementsAre(std::string(key) + ":data", key)) << message;
    Callbacks::UnRegisterHandler(key, handler);
  }
}

}  // namespace
}  // namespace Lumora::Nimbra::Product
