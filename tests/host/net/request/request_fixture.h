/*
 * Gives the request tests a registered service behind the facade and short texts to compare. The
 * Told overloads fold an error or a response into one line, and ThrownBy does the same for what a
 * call throws, so a test can check code, kind and message at once.
 */
#pragma once

#include <gmock/gmock.h>

#include "host/net/request/bootstrapper.h"
#include "host/net/request/response.h"
#include "support/console_lines.h"
#include "support/console_log.h"
#include "support/turns.h"

namespace Pivra::Impl::Request::Default {

using namespace Engine;
using Body = Request::RequestBody;

/// The facade with this service behind it.
struct RequestTest : testing::Test {
  RequestTest() {
    ConsoleLog::Register();
    Pivra::Bootstrapper::AddBootstrapper("Request", std::make_shared<Bootstrapper>());
  }
  // Runs after the members of the derived fixture are gone. A test that expects console lines must
  // Take them first, or it fails here.
  ~RequestTest() override { EXPECT_THAT(console.Take(), testing::IsEmpty()); }

  ConsoleLines console;
};

inline Request::Pairs PairsOf(std::initializer_list<std::pair<Text, Text>> pairs) {
  return std::make_shared<Dictionary<Text, Text>>(pairs);
}

/// Such as "FormatException: Too short".
inline std::string Told(const ErrorPtr& error) {
  if (!error) return "no error";
  // "A.FormatException" becomes "FormatException". Without a dot rfind gives npos, and adding 1
  // wraps to 0, which keeps the whole name.
  const std::string type = error->TypeName().String();
  return fmt::format("{}: {}", type.substr(type.rfind('.') + 1), error->Message());
}

inline std::string ThrownBy(const auto& call) {
  try {
    call();
    return Told(nullptr);
  } catch (...) {
    return Told(CurrentError());
  }
}

/// The code, then the text or the error.
inline std::string Told(const Request::ITextResponsePtr& response) {
  if (!response->IsDone()) return "pending";
  // A finished response must have either a result or an error, not both and not neither.
  EXPECT_NE(response->Result() == nullptr, response->Exception() == nullptr);
  return fmt::format(
      "{} {}", response->Code(), response->Exception() ? Told(response->Exception()) : response->Result().String());
}

}  // namespace Pivra::Impl::Request::Default
