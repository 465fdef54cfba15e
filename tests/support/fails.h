#pragma once

#include <gmock/gmock.h>

#include "engine/core/exception.h"

/// Matches a call that throws an `E` with this message.
///
///     EXPECT_THAT([&] { Files::ReadAll(path); }, Fails<IOException>("Sharing violation on path " + path));
template <class E>
auto Fails(const auto& message) {
  return testing::Throws<E>(testing::Property(&Engine::Exception::Message, message));
}
