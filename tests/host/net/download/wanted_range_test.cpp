#include "host/net/download/wanted_range.h"

#include <gtest/gtest.h>

namespace Pivra::Impl::DL::Default {
namespace {

TEST(WantedRange, IsAnsweredOnlyByItsOwnBytesOfItsOwnVersion) {
  const WantedRange all{0, 9, 10, "\"a\""}, start{0, 4, 10, "\"a\""}, rest{4, 9, 10, "\"a\""};
  const struct {
    WantedRange wanted;
    int32_t status;
    const char* range;
    const char* eTag;
    bool fits;
  } cases[] = {
      {all, 200, "", "\"a\"", true},
      {all, 200, "", "\"b\"", false},
      {start, 200, "", "\"a\"", false},
      {rest, 200, "", "\"a\"", false},
      {rest, 206, "bytes 4-9/10", "\"a\"", true},
      {rest, 206, "bytes 4-6/*", "", true},
      {rest, 206, "bytes 4-9/10", "W/\"a\"", true},
      {rest, 206, "bytes 4-9/10", "\"b\"", false},
      {rest, 206, "bytes 0-9/10", "\"a\"", false},
      {rest, 206, "bytes 4-9/11", "\"a\"", false},
      {rest, 206, "bytes */10", "\"a\"", false},
      {rest, 206, "", "\"a\"", false},
      {{4, 9, 10, "10"}, 206, "bytes 4-9/10", "\"b\"", true},
  };
  for (const auto& [wanted, status, range, eTag, fits] : cases) {
    EXPECT_EQ(wanted.IsAnsweredBy({status, {{"Content-Range", range}, {"ETag", eTag}}}), fits)
        << wanted.first << ": " << status << " " << range << " " << eTag;
  }
}

}  // namespace
}  // namespace Pivra::Impl::DL::Default
