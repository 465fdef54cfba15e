/*
 * Finds a message's target by name at run time: a fixed table of classes gives the type, and the
 * type's own method list gives the static method to call. The table is filled in the constructor,
 * so messages can be delivered even before OnCreate has set up the logger. Methods that were found
 * are kept, so a repeated message skips the search.
 */
#include "host/launch/native_message_handler.h"

#include <algorithm>

#include "host/launch/velocar_handler.h"
#include "host/product/ads/reward_video.h"
#include "host/product/native/native_callback_interface.h"
#include "host/product/parent/parent_verification.h"
#include "host/product/server/lm_server_data_request.h"
#include "host/product/welcome/welcome.h"
#include "host/services/sys/sys.h"

namespace Lumora::Nimbra::Product {

using namespace Engine;
using Pivra::Log;

NativeMessageHandler::NativeMessageHandler() {
  for (const TypeInfo* type :
       {&TypeOf<App::Launcher::VelocarHandler>(), &TypeOf<RewardVideo>(), &TypeOf<LMServerDataRequest>(),
        &TypeOf<NativeCallbackCompatibleShit>(), &TypeOf<ParentVerification>(), &TypeOf<Welcome>()}) {
    typesDict.Set(type->FullName(), type);
  }
}

void NativeMessageHandler::OnCreate() {
  _logger = Log::GetLogger("NativeMessageHandler");
  const auto info = Pivra::Sys::Info();
  if (_logger) _logger->SetLogLevel(info && info->IsDebugBuild() ? Log::LogLevel::Info : Log::LogLevel::Error);
}

void NativeMessageHandler::InvokeMessageHandler(const Text& typeName, const Text& methodName, const Text& data) {
  if (_logger) {
    _logger->TryLog(Log::LogLevel::Info,
                    [&]() -> Value { return fmt::format("Handling Message{}, {}, {}", typeName, methodName, data); });
  }
  const TypeInfo* type = typesDict.Get(typeName);
  // A class that the constructor did not list ends the call here without a log entry; a missing
  // method of a listed class is logged as an error.
  if (!type) return;
  const std::string key = typeName + "|" + methodName;
  const MethodInfo* method = methodsDict.Get(std::string_view(key));
  if (!method) {
    // The name alone decides, so of several static methods with the same name the first in the
    // list is taken.
    const auto found = std::ranges::find_if(type->methods, [&](const MethodInfo& candidate) {
      return candidate.isStatic && candidate.name == methodName.View();
    });
    if (found == type->methods.end()) {
      if (_logger) _logger->Error(Value(fmt::format("Message Not Found: {}, {}", typeName, methodName)));
      return;
    }
    method = &*found;
    methodsDict.Set(key, method);
  }
  // A message without data reaches a handler that expects some, too: to the parent gate it says that nobody passed.
  const Value argument = data;
  // One value is at hand and the parameter count is the length, so a handler may take no parameter
  // or a single one.
  method->Invoke(nullptr, {&argument, method->parameters.size()});
}

}  // namespace Lumora::Nimbra::Product
