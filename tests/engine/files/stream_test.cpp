/*
 * Puts streams over memory and over files through the same checks, then tests the rules that hold
 * for opened files. A file may have many readers or a single writer, counted by the file itself
 * and not by the path used. A stream keeps its place in that count until it is closed or
 * destroyed, and a refused opening must leave the file unchanged.
 */
#include "engine/files/stream.h"

#include <thread>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/files/files.h"
#include "engine/files/temporary_folder.h"

namespace Engine {
namespace {

using testing::HasSubstr;
using testing::ThrowsMessage;

/// Memory and files behave alike.
class AnyStream : public testing::TestWithParam<bool> {
 protected:
  TemporaryFolder folder;
  // Has to be declared after the folder, which the file variant needs for its path. For the same
  // reason the stream is destroyed first.
  StreamPtr stream =
      GetParam() ? OpenMemory() : Files::Open(folder / "a", Files::Mode::Create, Files::Access::ReadWrite);

  // Goes back to the start and reads everything, so the position afterwards is at the end.
  std::string Content() {
    stream->SetPosition(0);
    return std::string(ViewOf(stream->ReadToEnd()));
  }
};
INSTANTIATE_TEST_SUITE_P(, AnyStream, testing::Bool(), [](auto& info) { return info.param ? "Memory" : "File"; });

TEST_P(AnyStream, WritesAnywhereAndFillsGapsWithZeros) {
  stream->Write(BytesOf("hello world"));
  stream->SetPosition(6);
  stream->Write(BytesOf("W"));
  EXPECT_EQ(stream->Position(), 7);
  EXPECT_EQ(Content(), "hello World");

  // Content() left the position at 11. Cutting the stream to 5 bytes pulls it back to the new end.
  stream->SetLength(5);
  EXPECT_EQ(stream->Position(), 5);
  // Two bytes past the end is allowed. Only the write fills the gap: zeros at 5 and 6, "!" at 7,
  // which makes the length 8.
  stream->SetPosition(7);
  stream->Write(BytesOf("!"));
  EXPECT_EQ(Content(), std::string_view("hello\0\0!", 8));
  EXPECT_EQ(stream->Length(), 8);
  EXPECT_THROW(stream->SetPosition(-1), ArgumentOutOfRangeException);
}

TEST_P(AnyStream, ReadsToTheEndWhateverItsLength) {
  std::string large(300'000, 'x');
  large[299'999] = 'y';
  stream->Write(BytesOf(large));
  // Two bytes before the end, so only "x" and the marked last byte remain. Reading again at the
  // end gives nothing, not an error.
  stream->SetPosition(299'998);
  EXPECT_EQ(ViewOf(stream->ReadToEnd()), "xy");
  EXPECT_EQ(stream->ReadToEnd().Length(), 0u);

  // CopyTo starts at the current position, so the source is rewound first, and the copy has to be
  // rewound before it can be read.
  stream->SetPosition(0);
  StreamPtr copy = OpenMemory();
  stream->CopyTo(*copy);
  copy->SetPosition(0);
  EXPECT_EQ(ViewOf(copy->ReadToEnd()), large);
}

TEST_P(AnyStream, IsClosedForGood) {
  stream->Close();
  stream->Close();
  uint8_t byte;
  EXPECT_FALSE(stream->CanRead() || stream->CanWrite() || stream->CanSeek());
  EXPECT_THROW(stream->Read({&byte, 1}), ObjectDisposedException);
  EXPECT_THROW(stream->Write(BytesOf("x")), ObjectDisposedException);
  EXPECT_THROW(stream->Length(), ObjectDisposedException);
}

TEST(Stream, DoesOnlyWhatItIsFor) {
  TemporaryFolder folder;
  Files::WriteAll(folder / "a", BytesOf("abc"));
  uint8_t byte;
  for (const StreamPtr& reader :
       {OpenMemory(BytesOf("abc")), Files::Open(folder / "a", Files::Mode::Existing, Files::Access::Read)}) {
    EXPECT_FALSE(reader->CanWrite());
    EXPECT_THROW(reader->Write(BytesOf("x")), NotSupportedException);
    EXPECT_THROW(reader->SetLength(0), NotSupportedException);
    // The refused calls changed neither the content nor the position.
    EXPECT_EQ(ViewOf(reader->ReadToEnd()), "abc");
  }
  StreamPtr writer = Files::Open(folder / "b", Files::Mode::Create, Files::Access::Write);
  EXPECT_THROW(writer->Read({&byte, 1}), NotSupportedException);
  // 1 << 31 is 2147483648, one more than the largest signed 32-bit number.
  EXPECT_THROW(OpenMemory()->SetLength(1LL << 31), IOException);  // more than an array holds
}

TEST(OpenFile, IsSharedOnlyAmongReaders) {
  using enum Files::Mode;
  using enum Files::Access;
  TemporaryFolder folder;
  Text path = folder / "a", link = folder / "link";
  Files::WriteAll(path, BytesOf("abc"));
  std::filesystem::create_symlink(path.View(), link.View());

  // Opened by two different paths that lead to the same file, and both are let in as readers.
  StreamPtr first = Files::Open(path, Existing, Read), second = Files::Open(link, Existing, Read);
  EXPECT_THAT([&] { Files::Open(link, Existing, ReadWrite); },
              ThrowsMessage<IOException>("System.IO.IOException: Sharing violation on path " + link));
  first->Close();
  // A second Close must not count the stream out twice. Otherwise the file would look free while
  // the second reader still has it open.
  first->Close();
  EXPECT_THROW(Files::Open(path, Existing, Write), IOException) << "the second reader is still there";
  // Drops the last reference, which closes the stream without a call to Close.
  second = nullptr;

  StreamPtr writer = Files::Open(link, Existing, ReadWrite);
  // Create would empty the file, so the check has to come before that. The writer still finds
  // "abc" below.
  EXPECT_THAT([&] { Files::Open(path, Create, Write); },
              ThrowsMessage<IOException>("System.IO.IOException: Sharing violation on path " + path));
  EXPECT_THAT([&] { Files::ReadAll(path); },
              ThrowsMessage<IOException>("System.IO.IOException: Sharing violation on path " + path));
  EXPECT_EQ(ViewOf(writer->ReadToEnd()), "abc") << "the refused ones changed nothing";
  writer->Close();
  EXPECT_EQ(ViewOf(Files::ReadAll(path)), "abc");
}

TEST(OpenFile, HasOneWriterAmongManyThreads) {
  TemporaryFolder folder;
  Text path = folder / "count";
  Files::WriteAll(path, BytesOf("0"));
  std::atomic<int> refused = 0;
  // Reads a number, adds one and writes it back. If two threads had the file open at once, one of
  // their steps would be lost and the sum would stay below 4 * 50 = 200.
  auto countUp = [&] {
    for (int done = 0; done < 50;) {
      try {
        StreamPtr file = Files::Open(path, Files::Mode::Existing, Files::Access::ReadWrite);
        int count = std::stoi(std::string(ViewOf(file->ReadToEnd())));
        file->SetPosition(0);
        // Writing over the old number leaves no rest behind, as a larger number never has fewer
        // digits.
        file->Write(BytesOf(std::to_string(count + 1)));
        ++done;
      } catch (const IOException& error) {
        ASSERT_THAT(error.Message().String(), HasSubstr("Sharing violation"));
        ++refused;
        // The step isn't counted as done, so the loop tries it again after letting others run.
        std::this_thread::yield();
      }
    }
  };
  std::vector<std::jthread> threads;
  for (int i = 0; i < 4; ++i) threads.emplace_back(countUp);
  // Destroying the threads joins them, so the count is final before it is read.
  threads.clear();
  EXPECT_EQ(ViewOf(Files::ReadAll(path)), "200");
}

}  // namespace
}  // namespace Engine
