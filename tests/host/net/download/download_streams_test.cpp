#include <latch>

#include "host/net/download/files/multi_file_stream.h"
#include "host/net/download/files/normal_download_stream.h"
#include "host/net/download/files/on_disk.h"
#include "host/net/download/fixture.h"
#include "support/small_disk.h"

namespace Pivra::Impl::DL::Default {
namespace {

using namespace std::string_view_literals;
using testing::ElementsAre;
using testing::IsEmpty;

/// Its checksum is all that it was given.
struct Recorder : IChecksumVerifier {
  void Write(const Bytes& buffer, int32_t offset, int32_t count) override {
    seen += ViewOf(buffer).substr(offset, count);
    if (auto call = std::exchange(atFirstWrite, nullptr)) call();
  }
  Text GetResult() override { return seen; }

  std::string seen;
  Action<> atFirstWrite;
};

struct Streams : DownloadTest {
  void Put(std::string_view name, std::string_view content) { Files::WriteAll(folder / name, BytesOf(content)); }
  /// Leaves the parts of an interrupted download.
  void Interrupt(MFSHeadData head, std::string_view received) {
    MultiFileStream(destination, head, true).Write(0, BytesOf(received));
  }
  /// How much each section has.
  std::vector<int64_t> Reopened(std::optional<MFSHeadData> head) {
    MultiFileStream stream(destination, head, true);
    std::vector<int64_t> positions;
    for (int32_t i = 0; i < stream.SectionCount(); ++i) positions.push_back(stream.GetSectionPosition(i, true));
    return positions;
  }

  const std::shared_ptr<Recorder> recorder = std::make_shared<Recorder>();
  const MFSHeadData tenInThree{3, 10, "abc"};
};

TEST_F(Streams, OnePieceGoesOnOnlyWithBytesOfTheSameVersion) {
  const std::tuple<Text, const char*, int64_t> cases[] = {
      {"1\n10\nabc\n", "0123", 4},
      {"3\r\n10\rabc\r\nmore", "0123", 4},
      {"1\n10\nabc\n", "0123456789", 10},
      {"1\n10\nabc\n", "0123456789x", 0},
      {"1\n10\nABC\n", "0123", 0},
      {"1\n11\nabc\n", "0123", 0},
      {"1\n10\n", "0123", 0},
      {"one\n10\nabc\n", "0123", 0},
      {nullptr, "0123", 0},
  };
  DL::downloadBufferSize = 3;
  for (auto& [head, earlier, kept] : cases) {
    SCOPED_TRACE(head.View());
    if (head != nullptr) Put("file.head", head);
    Put("file", earlier);
    NormalDownloadStream stream(destination, "abc", 10);
    ASSERT_EQ(stream.Length(), kept);
    if (kept == 0) EXPECT_EQ(Content(destination + ".head"), "1\n10\nabc\n");
    stream.SetChecksumVerifier(std::make_shared<Recorder>());
    stream.Write(BytesOf("0123456789"sv.substr(kept)));
    EXPECT_EQ(stream.Finish(), "0123456789");
    EXPECT_EQ(Content(destination), "0123456789");
    EXPECT_THAT(Names(), ElementsAre("file"));
  }
}

TEST_F(Streams, AClosedOneLeavesItsFilesForTheNextAttempt) {
  const Text path = folder / "new/file";
  NormalDownloadStream stream(path, "\xff not UTF-8", 10);
  stream.Write(BytesOf("0123"));
  stream.Dispose();
  stream.Write(BytesOf("4"));
  stream.SetLength(0);
  EXPECT_EQ(stream.Length(), 0);
  EXPECT_THROW(stream.Finish(), ObjectDisposedException);
  EXPECT_EQ(NormalDownloadStream(path, "\xff not UTF-8", 10).Length(), 4);
}

TEST_F(Streams, ATagThatFitsNoLineMatchesNothing) {
  const std::pair<Text, Text> cases[] = {{"a\nb", "a"}, {"a\rb", "a"}, {nullptr, nullptr}};
  for (auto& [first, second] : cases) {
    NormalDownloadStream(destination, first, 10).Write(BytesOf("0123"));
    EXPECT_EQ(Content(destination + ".head"), "1\n10\n\n");
    EXPECT_EQ(NormalDownloadStream(destination, second, 10).Length(), 0);
  }
}

TEST_F(Streams, SectionsLieInPartFilesUntilTheyAreJoined) {
  MultiFileStream(destination, tenInThree, false).Write(2, BytesOf("23456"));
  EXPECT_EQ(Content(destination + ".head"), "3\n10\nabc\n");
  EXPECT_EQ(Content(destination + ".1"), "ZQD\4\0\0\0\0\0\0\0\4\0\0\0\0\0\0\0\3abc456"sv);
  EXPECT_EQ(Content(destination + ".2"), "ZQD\b\0\0\0\0\0\0\0\2\0\0\0\0\0\0\0\3abc"sv);

  MultiFileStream stream(destination, MFSHeadData{5, 10, "abc"}, false);
  EXPECT_EQ(stream.HeadData()->ThreadCount, 3);
  EXPECT_EQ(stream.GetSectionPosition(1, false), 7);
  EXPECT_THROW(stream.GetSectionHeadData(3), ArgumentOutOfRangeException);
  stream.WriteAsync(7, BytesOf("789"), -1, -1).Wait();
  stream.Write(0, BytesOf("01"));
  EXPECT_EQ(Thrown([&] { stream.Write(10, BytesOf("x")); }), "部分数据没有被写入成功，可能超出了可写范围");

  Put("file", "something else, and longer");
  EXPECT_EQ(Thrown([&] { stream.ExportToDisk(true, false, 3); }), "文件已存在");
  stream.SetChecksumVerifier(recorder);
  EXPECT_EQ(stream.ExportToDisk(true, true, 3), "0123456789");
  EXPECT_EQ(Content(destination), "0123456789");
  EXPECT_THAT(Names(), ElementsAre("file"));
  EXPECT_EQ(stream.SectionCount(), 0);
  EXPECT_EQ(Thrown([&] { stream.GetSectionPosition(0, true); }), "不可读取");
}

TEST_F(Streams, WhatHasNotComeReadsAndJoinsAsZeros) {
  MultiFileStream stream(destination, tenInThree, false);
  stream.Write(BytesOf("0"));
  EXPECT_EQ(stream.Seek(3, MultiFileStream::SeekOrigin::Current), 4);
  stream.Write(BytesOf("45678"));
  EXPECT_THROW(stream.Seek(1, MultiFileStream::SeekOrigin::End), IndexOutOfRangeException);
  EXPECT_THROW(stream.Write(BytesOf("x")), IndexOutOfRangeException);

  const Bytes read = BytesOf("xxxxxx");
  stream.SetPosition(0);
  EXPECT_EQ(stream.Read(read.Span()), 6u);
  EXPECT_EQ(ViewOf(read), "0\0\0\00045"sv);
  EXPECT_EQ(stream.Position(), 0);

  stream.SetChecksumVerifier(recorder);
  EXPECT_EQ(stream.ExportToDisk(false, true, -1), "045678");
  EXPECT_EQ(Content(destination), "0\0\0\00045678\0"sv);
  EXPECT_THAT(Reopened(std::nullopt), ElementsAre(1, 4, 1));
}

TEST_F(Streams, MoreSectionsThanBytesLeaveSomeEmpty) {
  for (const Text& content : {Text("01234"), Text("0"), Text("")}) {
    MultiFileStream stream(destination, MFSHeadData{4, std::ssize(content.View()), "abc"}, true);
    stream.Write(0, BytesOf(content));
    for (int32_t i = 0; i < 4; ++i) EXPECT_EQ(stream.GetSectionPosition(i, true), stream.GetSectionHeadData(i).Length);
    EXPECT_EQ(stream.Finish(), nullptr);
    EXPECT_EQ(Content(destination), content);
  }
}

TEST_F(Streams, APartIsKeptOnlyForItsOwnRangeAndVersion) {
  auto finishInOnePiece = [this] { Files::DeleteFile(destination + ".head"); };
  const struct {
    const char* what;
    MFSHeadData earlier;
    Action<> then;
    MFSHeadData now;
    std::vector<int64_t> kept;
  } cases[] = {
      {"the same", tenInThree, [] {}, tenInThree, {4, 4, 2}},
      {"another tag", {3, 10, "old"}, [] {}, tenInThree, {0, 0, 0}},
      {"another size", {3, 11, "abc"}, [] {}, tenInThree, {0, 0, 0}},
      {"no head", tenInThree, finishInOnePiece, tenInThree, {4, 4, 2}},
      {"no head, another tag", {3, 10, "old"}, finishInOnePiece, tenInThree, {0, 0, 0}},
      {"no head, another division", {4, 10, "abc"}, finishInOnePiece, tenInThree, {0, 0, 0}},
      {"no head, a length for a tag", {3, 10, "10"}, finishInOnePiece, {3, 10, "10"}, {0, 0, 0}},
      {"a length for a tag", {3, 10, "10"}, [] {}, {3, 10, "10"}, {4, 4, 2}},
      {"a torn header", tenInThree, [&] { Put("file.1", "ZQD\4"); }, tenInThree, {4, 0, 2}},
      {"a foreign file", tenInThree, [&] { Put("file.0", Noise(100)); }, tenInThree, {0, 4, 2}},
      {"too long", tenInThree, [&] { Put("file.2", Content(destination + ".2") + "x"); }, tenInThree, {4, 4, 0}},
  };
  for (auto& [what, earlier, then, now, kept] : cases) {
    Interrupt(earlier, "0123456789");
    then();
    EXPECT_EQ(Reopened(now), kept) << what;
    EXPECT_TRUE(MultiFileStream::Delete(destination));
  }
}

TEST_F(Streams, ANewHeadNeverVouchesForAnOldDestination) {
  Put("file", "old");
  Interrupt(tenInThree, "01");
  EXPECT_EQ(NormalDownloadStream(destination, "abc", 10).Length(), 0);
  EXPECT_THAT(Reopened(tenInThree), ElementsAre(2, 0, 0));
}

TEST_F(Streams, SectionsRefuseAHeadThatDoesNotFit) {
  EXPECT_THROW(Reopened(std::nullopt), FileNotFoundException);
  EXPECT_THROW(Reopened(MFSHeadData{0, 10, "abc"}), ArgumentOutOfRangeException);
  EXPECT_THAT(Reopened(MFSHeadData{1, 10, std::string(255, 't')}), ElementsAre(0));
  EXPECT_THROW(MultiFileStream(destination, tenInThree, false), FileLoadException);
  EXPECT_EQ(Thrown([&] { Reopened(MFSHeadData{1, 10, std::string(256, 't')}); }),
            "ETag转化成UTF8字节数组的字符串长度大于最大值255");

  for (const char* head : {"3\n10\n", "0\n10\nabc\n", "3\n-1\nabc\n", "257\n10\nabc\n", "4294967299\n10\nabc\n"}) {
    Interrupt(tenInThree, "01");
    Put("file.head", head);
    Put("file", "half");
    EXPECT_FALSE(MultiFileStream::Delete(destination));
    EXPECT_EQ(Thrown([&] { Reopened(tenInThree); }), "目标文件无法读取");
    EXPECT_THAT(Names(), IsEmpty());
  }
}

TEST_F(Streams, HalfAFileNeverOutlivesItsHead) {
  NormalDownloadStream(destination, "abc", 10).Write(BytesOf("0123"));
  MultiFileStream stream(destination, tenInThree, true);
  EXPECT_EQ(Content(destination), "0123");
  stream.Discard();
  EXPECT_THAT(Names(), IsEmpty());
}

TEST_F(Streams, AKilledJoinGivesBackTheRoomOfThePartsThatItTook) {
  Interrupt(tenInThree, "0123456789");
  Put("file", "012345");
  Files::DeleteFile(destination + ".0");
  EXPECT_THAT(Reopened(tenInThree), ElementsAre(0, 4, 2));
  EXPECT_EQ(Content(destination), nullptr);
}

TEST_F(Streams, DiscardingSparesTheNeighbours) {
  Interrupt({12, 10, "abc"}, "01");
  const char* const neighbours[] = {"file", "file.", "file.001", "file.1.2", "file.png", "profile.1"};
  for (const char* name : neighbours) Put(name, "mine");
  EXPECT_TRUE(MultiFileStream::Delete(destination));
  EXPECT_THAT(Names(), testing::ElementsAreArray(neighbours));
}

TEST_F(Streams, ClosingNeverWaitsForALongOperationAndLosesNothing) {
  auto interrupt = [&](DownloadStream& stream, auto operation) {
    std::latch entered(1), closed(1);
    recorder->atFirstWrite = [&] {
      entered.count_down();
      closed.wait();
    };
    Task<> running = OnDisk(destination, operation);
    entered.wait();
    EXPECT_EQ(stream.Length(), 10);
    stream.Close();
    closed.count_down();
    EXPECT_THROW(running.Wait(), ObjectDisposedException);
  };

  Interrupt(tenInThree, "0123456789");
  MultiFileStream sections(destination, tenInThree, true);
  sections.SetChecksumVerifier(recorder);
  interrupt(sections, [&] { sections.Finish(); });
  EXPECT_EQ(Content(destination), nullptr);
  EXPECT_THAT(Reopened(tenInThree), ElementsAre(4, 4, 2));

  Put("file", "0123456789");
  NormalDownloadStream whole(destination, "abc", 10);
  interrupt(whole, [&] { whole.SetChecksumVerifier(recorder); });
  EXPECT_EQ(NormalDownloadStream(destination, "abc", 10).Length(), 10);
}

TEST_F(Streams, TheJoinMakesRoomOnAFullDiskOrLeavesNoHalfFile) {
  const bool ran = WithSmallDisk(folder.Path(), [&] {
    const Text content = Noise(40'000);
    for (int32_t sections : {1, 5}) {
      MultiFileStream stream(destination, MFSHeadData{sections, 40'000, "abc"}, true);
      stream.Write(0, BytesOf(content));
      stream.SetChecksumVerifier(std::make_shared<Recorder>());
      if (sections == 1) {
        EXPECT_EQ(Thrown([&] { stream.Finish(); }), "Disk full. Path " + destination);
        EXPECT_EQ(Content(destination), nullptr);
        EXPECT_THAT(Reopened(std::nullopt), ElementsAre(40'000));
        MultiFileStream::Delete(destination);
      } else {
        EXPECT_TRUE(stream.Finish() == content);
        EXPECT_TRUE(Content(destination) == content);
        EXPECT_THAT(Names(), ElementsAre("file"));
      }
    }
  });
  if (!ran) GTEST_SKIP() << "No right to mount a disk.";
}

}  // namespace
}  // namespace Pivra::Impl::DL::Default
