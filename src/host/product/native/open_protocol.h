#pragma once

#include <optional>

#include "host/services/log/log.h"
#include "host/services/request/request.h"

namespace Lumora::Nimbra::Product {

/// Requests to the native shell by a path and a few named values, answered inside the call.
///
///     auto [success, isOpen] = OpenProtocol::Invoke("business/isInspireOpen", nullptr);
///
/// Requests and answers are written to the logger "openProtocol", without secrets. A request that fails gives false and
/// no data. When the shell throws, or answers with data that isn't JSON, the caller gets the error. Any thread may
/// use it.
class OpenProtocol {
  REFLECT()
 public:
  using Reply = Pivra::Request::ProtocolReply;

  /// The paths whose requests aren't logged.
  PROPERTY static std::shared_ptr<std::vector<Engine::Text>> SilentProtocolNames();

  HIDDEN static bool InvokeSuccess(const Engine::Text& url, const Engine::Value& keyValueObject,
                                   Corla::LMJsonObjectPtr& data);
  MARK(Former) static Reply Invoke(const Engine::Text& url, const Engine::Value& keyValueObject);

  /// Asks a question whose answer is yes or no. Gives none when the request fails or has no data, and false when the
  /// data isn't a bool.
  HIDDEN static std::optional<bool> Ask(const Engine::Text& url, const Engine::Value& keyValueObject = nullptr);

  /// The shell's answer. `Data` is itself JSON.
  struct OpenProtocolReturnData {
    REFLECT()
    PROPERTY int32_t Status = 0;  ///< The result of the request; 1 stands for success.
    PROPERTY Engine::Text Message;
    PROPERTY Engine::Text Data;
  };

 private:
  HIDDEN static std::shared_ptr<Pivra::Log::ILogger> Logger();
  HIDDEN static void LogExchange(const Engine::Text& url, const Engine::Text& reply);

  /// Whoever sends the log away looks this up by its name, and silences it while it asks the shell something.
  inline static std::shared_ptr<Pivra::Log::ILogger> _logger;
};

}  // namespace Lumora::Nimbra::Product
