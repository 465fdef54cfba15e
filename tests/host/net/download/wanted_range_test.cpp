/*
 * Checks which answers of a server a WantedRange accepts, by tables that set status and headers
 * beside the expected verdict. The first test covers status, Content-Range and ETag, the others
 * what stands in for a quoted tag: a date, a number or a bare word. A missing tag or an unknown
 * total is let pass, a contradicting one is not.
 */
#include "host/net/download/wanted_range.h"

#include <gtest/gtest.h>

namespace Pivra::Impl::DL::Default {
namespace {

TEST(WantedRange, IsAnsweredOnlyByItsOwnBytesOfItsOwnVersion) {
  // First and last byte, both counted, then the length of the file and its version: `rest` is the
  // last 6 of 10 bytes.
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

TEST(WantedRange, TellsVersionsWithoutATagByTheirDates) {
  constexpr const char* kDate = "Tue, 14 Nov 2023 22:13:20 GMT";
  constexpr const char* kLater = "Tue, 14 Nov 2023 22:13:21 GMT";
  // 1700000000 is kDate in Unix seconds, so kLater, one second on, refutes both. A missing or
  // unreadable date refutes nothing, and "10" is not held against dates.
  const struct {
    const char* version;
    const char* date;
    bool fits;
  } cases[] = {
      {kDate, kDate, true},     {"1700000000", kDate, true}, {kDate, kLater, false}, {"1700000000", kLater, false},
      {"1700000000", "", true}, {"1700000000", "now", true}, {"10", kLater, true},
  };
  for (const auto& [version, date, fits] : cases) {
    const WantedRange rest{4, 9, 10, version};
    EXPECT_EQ(rest.IsAnsweredBy({206, {{"Content-Range", "bytes 4-9/10"}, {"Last-Modified", date}}}), fits)
        << version << ": " << date;
  }
}

TEST(WantedRange, KnowsATagWithoutQuotesBesideADate) {
  // Neither a date nor a number, so it has to be compared with the ETag although a date is there
  // too.
  const WantedRange rest{4, 9, 10, "abc"};
  constexpr const char* date = "Tue, 14 Nov 2023 22:13:20 GMT";
  const auto fits = [&](const char* eTag) {
    return rest.IsAnsweredBy({206, {{"Content-Range", "bytes 4-9/10"}, {"ETag", eTag}, {"Last-Modified", date}}});
  };
  EXPECT_TRUE(fits("abc"));
  EXPECT_FALSE(fits("abd"));
}

}  // namespace
}  // namespace Pivra::Impl::DL::Default
