#include "host/launch/adaptors/log_bindings.h"

#include "host/services/log/logger_of_game.h"

namespace Brannock {

using namespace Engine;

void RegisterLogBindings(Hot::Domain& domain) {
  for (const size_t count : {1, 2}) {
    domain.Redirect(TypeOf<Pivra::Log>().FindMethod("GetLogger", count),
                    [](const Value&, std::span<const Value> arguments) -> Value {
                      using Level = Pivra::Log::LogLevel;
                      return Pivra::LoggerOfGame(
                          arguments[0].As<Text>(), arguments.size() > 1 ? arguments[1].As<Level>() : Level::Info);
                    });
  }
  // Exceptions bring their own stack.
  static constexpr std::pair<std::string_view, size_t> kMethods[] = {
      {"Info", 1}, {"Info", 2}, {"Warning", 1}, {"Error", 1}};
  for (const TypeInfo* type : {&TypeOf<Pivra::Log>(), &TypeOf<Pivra::Log::ILogger>()}) {
    for (const auto& [name, count] : kMethods) {
      const MethodInfo* method = type->FindMethod(name, count);
      domain.Redirect(method, [&domain, method](const Value& self, std::span<const Value> arguments) {
        std::vector given(arguments.begin(), arguments.end());
        given[0] = Text(
            fmt::format("{}\n{}\n{}", given[0] ? given[0].ToText() : "", domain.StackText(), Hot::Domain::kEndOfStack));
        return domain.Invoke(*method, self, std::move(given));
      });
    }
  }
}

}  // namespace Brannock
