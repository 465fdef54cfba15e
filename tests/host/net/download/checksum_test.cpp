#include "host/net/download/checksum/built_in_verifiers.h"
#include "host/net/download/fixture.h"

namespace Pivra::Impl::DL::Default {
namespace {

using Checksums = DownloadTest;
using Registry = ChecksumVerifyRegistry;

TEST_F(Checksums, AreThePublishedOnes) {
  const struct {
    const char* kind;
    const char* ofNothing;
    const char* ofDigits;
    bool restarts;
  } cases[] = {
      {"MD5", "d41d8cd98f00b204e9800998ecf8427e", "25f9e794323b453885f5181f1b624d0b", true},
      {"sha1", "da39a3ee5e6b4b0d3255bfef95601890afd80709", "f7c3bc1d808e04732adf679965ccc34ca7ae3441", true},
      {"crc32", "ffffffff", "376e6e7", false},
  };
  const Bytes digits = BytesOf("x123456789x");
  for (auto [kind, ofNothing, ofDigits, restarts] : cases) {
    auto verifier = Registry::GetVerifier(kind);
    verifier->Write(digits, 1, 4);
    EXPECT_EQ(Registry::GetVerifier(kind)->GetResult(), ofNothing);
    verifier->Write(digits, 10, 0);
    verifier->Write(digits, 5, 5);
    EXPECT_EQ(verifier->GetResult(), ofDigits);
    EXPECT_EQ(verifier->GetResult(), restarts ? ofNothing : ofDigits);
  }
  EXPECT_EQ(CRC32::GetCRC32(CRC32::GetCRC32(BytesOf("1234")), digits, 5, 5), 0x0376E6E7u);
  EXPECT_EQ(CRC32::GetCRC32(7, digits, 99, -1), 7u);
  EXPECT_THROW(CRC32::GetCRC32(7, digits, 10, 2), IndexOutOfRangeException);
}

TEST_F(Checksums, NameTheArgumentThatIsOutsideTheBuffer) {
  const Bytes four(4);
  const std::tuple<Bytes, int32_t, int32_t, const char*> cases[] = {
      {nullptr, -1, -1, "buffer"}, {four, -1, -1, "offset"}, {four, 4, 0, "offset"},
      {four, 0, -1, "count"},      {four, 0, 5, "count"},    {four, 2, 3, nullptr},
  };
  for (auto& [buffer, offset, count, parameter] : cases) {
    EXPECT_THAT([&] { ChecksumVerifierMD5().Write(buffer, offset, count); },
                testing::Throws<ArgumentException>(testing::Property(&ArgumentException::ParamName, parameter)));
  }
}

TEST_F(Checksums, AreRegisteredOnceAndOnlyWhenTheyCanBeMade) {
  EXPECT_EQ(Registry::GetVerifier(" md5"), nullptr);
  EXPECT_EQ(Registry::GetVerifier(nullptr), nullptr);
  EXPECT_THROW(Registry::Register(" ", TypeOf<ChecksumVerifierMD5>()), ArgumentNullException);
  EXPECT_EQ(Thrown([] { Impl::DL::Bootstrapper().Execute(); }), "已经有相同type的ChecksumVerifier");

  Registry::Register("MD5", TypeOf<ChecksumVerifierCRC32>(), true);
  EXPECT_EQ(Registry::GetVerifier("md5")->GetResult(), "ffffffff");
  EXPECT_EQ(Thrown([] { Registry::Register("md5", TypeOf<CRC32>(), true); }),
            "verifierType: Pivra.Impl.DL.Default.CRC32 必须实现IChecksumVerifier才行");
  EXPECT_EQ(Registry::GetVerifier("md5"), nullptr);
  EXPECT_EQ(Thrown([] { Registry::Register("md5", TypeOf<DigestVerifier>()); }),
            "verifierType: Pivra.Impl.DL.Default.DigestVerifier 缺少一个公开无参的构造函数");
}

TEST_F(Checksums, AreComparedAsAWholeIgnoringCase) {
  const std::tuple<Text, Text, Text, bool> cases[] = {
      {" ", "abc", nullptr, true},    {"crc32", "376E6E7", "376e6e7", true}, {"crc32", "0376e6e7", "376e6e7", false},
      {"md5", nullptr, "abc", false}, {"unknown", nullptr, nullptr, false},  {"unknown", "", nullptr, false},
  };
  for (auto& [kind, expected, computed, passes] : cases) {
    ErrorPtr error = CompareChecksum({kind, expected}, computed);
    EXPECT_EQ(error ? error->Message() : "", passes ? "" : "[ChecksumMismatch] 校验码验证失败") << kind.View();
  }
}

}  // namespace
}  // namespace Pivra::Impl::DL::Default
