#pragma once

#include <optional>

#include "host/services/log/log.h"
#include "host/services/request/request.h"

namespace Lumora::Nimbra::Product {

/// Requests to the native shell by a path and a few named values, answered inside the call.
///
///     auto [success, isOpen] = OpenProtocol::Invoke("business/isInspireOpen", nullptr);
///
/// Both are written to the logger "openProtocol", with secrets masked. A request that fails gives false and no data; what
/// the shell itself throws reaches the caller, and so does data that is no JSON. For the main thread.
class OpenProtocol {
  REFLECT()
 public:
  using Reply = Pivra::Request::ProtocolReply;

  /// Paths of which nothing is logged.
  PROPERTY static std::shared_ptr<std::vector<Engine::Text>> SilentProtocolNames();

  HIDDEN static bool InvokeSuccess(const Engine::Text& url, const Engine::Value& keyValueObject,
                                   Corla::LMJsonObjectPtr& data);
  static Reply Invoke(const Engine::Text& url, const Engine::Value& keyValueObject);

  /// For questions: none when the request fails or brings no data, and false for data that is no bool.
  HIDDEN static std::optional<bool> Ask(const Engine::Text& url, const Engine::Value& keyValueObject = nullptr);

  /// What the shell writes. `Data` is JSON in its turn.
  struct OpenProtocolReturnData {
    REFLECT()
    PROPERTY int32_t Status = 0;  ///< 1 is success.
    PROPERTY Engine::Text Message;
    PROPERTY Engine::Text Data;
  };

 private:
  HIDDEN static const std::shared_ptr<Pivra::Log::ILogger>& Logger();
  HIDDEN static void LogExchange(const Engine::Text& url, const Engine::Text& reply);

  /// Whoever sends the log away looks this up by its name, and silences it while it asks the shell something.
  inline static std::shared_ptr<Pivra::Log::ILogger> _logger;
};

}  // namespace Lumora::Nimbra::Product
