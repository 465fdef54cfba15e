/*
 * Builds small archives and checks what the reader gives back: entries by index and by name,
 * streams on uncompressed entries, and errors for broken files. A reader keeps to the file it
 * opened, even when its path later names another one. Sizes and checksums written in the archive
 * count as claims that reading has to confirm.
 */
#include "engine/files/zip_reader.h"

#include <thread>

#include <gtest/gtest.h>

#include "engine/files/files.h"
#include "engine/files/temporary_folder.h"
#include "support/make_archive.h"

namespace Engine {
namespace {

TEST(ZipReader, ReadsEntriesAsStored) {
  TemporaryFolder folder;
  std::string large(300'000, 'x');
  // Entries keep the order given here, and their index is what Read and Find work with.
  MakeArchive(folder / "a.zip", {{"assets/", ""}, {"assets/宝宝 #1.txt", "你好"}, {"B", large}, {"a", ""}});
  ZipReader zip(folder / "a.zip");
  ASSERT_EQ(zip.Entries().size(), 4u);
  EXPECT_TRUE(zip.Entries()[0].isDirectory);
  EXPECT_EQ(zip.Entries()[1].name, "assets/宝宝 #1.txt");
  EXPECT_EQ(zip.Entries()[2].size, 300'000);
  EXPECT_EQ(ViewOf(zip.Read(1)), "你好");
  EXPECT_EQ(ViewOf(zip.Read(2)), large);
  EXPECT_EQ(zip.Read(3).Length(), 0u);
  EXPECT_EQ(zip.Find("B"), 2);
  EXPECT_EQ(zip.Find("b"), -1);
  EXPECT_THROW(zip.Read(4), IndexOutOfRangeException);
}

TEST(ZipReader, OpensPlainEntriesInPlace) {
  TemporaryFolder folder;
  MakeArchive(folder / "a.zip", {{"a", "0123456789"}}, false);
  MakeArchive(folder / "b.zip", {{"b", std::string(1000, 'b')}});
  // A compressed entry can't be read in place, so Open gives no stream for it.
  EXPECT_FALSE(ZipReader(folder / "b.zip").Open(0));
  // The reader is a temporary that is gone after this line, so the stream itself has to keep the
  // file open.
  const StreamPtr plain = ZipReader(folder / "a.zip").Open(0);  // outlives the reader
  EXPECT_EQ(plain->Length(), 10);
  // Jumps back and forth. 10 is the very end, where reading gives nothing, while 11 is refused
  // below.
  for (const int64_t position : {7, 0, 10, 3}) {
    plain->SetPosition(position);
    EXPECT_EQ(plain->Position(), position);
    EXPECT_EQ(ViewOf(plain->ReadToEnd()), std::string_view("0123456789").substr(static_cast<size_t>(position)));
  }
  EXPECT_THROW(plain->SetPosition(11), ArgumentOutOfRangeException);
  plain->Close();
  EXPECT_THROW(plain->Position(), ObjectDisposedException);
}

TEST(ZipReader, RefusesWhatIsNoArchive) {
  TemporaryFolder folder;
  EXPECT_THROW(ZipReader(folder / "no.zip"), FileNotFoundException);
  Files::WriteAll(folder / "a.zip", {});
  EXPECT_THROW(ZipReader(folder / "a.zip"), InvalidDataException);
  // The right first letter of the "PK" marks, but no record anywhere.
  Files::WriteAll(folder / "a.zip", BytesOf(std::string(1000, 'P')));
  EXPECT_THROW(ZipReader(folder / "a.zip"), InvalidDataException);
}

TEST(ZipReader, IsSharedUntilThePathNamesAnotherFile) {
  TemporaryFolder folder;
  MakeArchive(folder / "a.zip", {{"a", "1"}});
  auto first = ZipReader::Shared(folder / "a.zip");
  EXPECT_EQ(ZipReader::Shared(folder / "a.zip"), first);
  // The path now leads to a new file, so the shared reader of the old one no longer fits. Whoever
  // still holds the old reader goes on reading the old content.
  MakeArchive(folder / "a.zip", {{"a", "2"}});
  EXPECT_EQ(ViewOf(ZipReader::Shared(folder / "a.zip")->Read(0)), "2");
  EXPECT_EQ(ViewOf(first->Read(0)), "1");
  Files::DeleteFile(folder / "a.zip");
  // A reader for this path was handed out before, but with the file gone it must not be given
  // again.
  EXPECT_THROW(ZipReader::Shared(folder / "a.zip"), FileNotFoundException);
}

/// Changes one field of the first entry's record in the archive's directory, and the same in the header before its
/// data.
void Lie(const Text& path, size_t field, uint32_t value) {
  Bytes archive = Files::ReadAll(path);
  // The record in the directory has one more two-byte field near its start than the header before
  // the data, so the same value lies two bytes earlier there: the size at 24 and at 22. The search
  // finds the first of each mark, which belongs to the first entry.
  for (auto [record, place] : {std::pair("PK\1\2", field), std::pair("PK\3\4", field - 2)}) {
    size_t at = ViewOf(archive).find(record) + place;
    // Lowest byte first, as the format stores numbers: 12345 is 0x3039 and becomes 39 30 00 00.
    for (size_t i = 0; i < 4; ++i) archive[at + i] = static_cast<uint8_t>(value >> (8 * i));
  }
  Files::WriteAll(path, archive);
}

TEST(ZipReader, BelievesNoSizeAndNoChecksum) {
  constexpr size_t kChecksum = 16, kPackedSize = 20, kSize = 24;
  // The content is 27 bytes long. The false sizes are too small, zero, or close to 4 GiB, which
  // must end in the same exception and not in a huge allocation.
  struct {
    size_t field;
    uint32_t value;
  } lies[] = {{kChecksum, 12345}, {kSize, 5}, {kSize, 0}, {kSize, 0xfffffffe}, {kPackedSize, 3}};
  for (bool compressed : {true, false}) {
    for (auto [field, value] : lies) {
      TemporaryFolder folder;
      MakeArchive(folder / "a.zip", {{"a", "some content of some length"}, {"b", "good"}}, compressed);
      Lie(folder / "a.zip", field, value);
      auto read = [&] {
        ZipReader zip(folder / "a.zip");
        // A lie about the first entry must not spoil the second.
        EXPECT_EQ(ViewOf(zip.Read(1)), "good");
        zip.Read(0);
      };
      EXPECT_THROW(read(), InvalidDataException) << compressed << " " << field << " " << value;
    }
  }
}

TEST(ZipReader, ServesManyThreadsFromTheFileItOpened) {
  TemporaryFolder folder;
  std::string text(100'000, 'a');
  MakeArchive(folder / "a.zip", {{"a", text}, {"b", "b"}});
  ZipReader zip(folder / "a.zip");
  MakeArchive(folder / "other.zip", {{"b", "other"}});
  // The path now names another archive, while all threads go on reading from the file opened
  // before.
  Files::Move(folder / "other.zip", folder / "a.zip", true);
  // Declared after the reader and the text, so the threads are joined before either is destroyed.
  std::vector<std::jthread> threads;
  for (int i = 0; i < 4; ++i) {
    threads.emplace_back([&] {
      for (int round = 0; round < 20; ++round) {
        EXPECT_EQ(ViewOf(zip.Read(0)), text);
        EXPECT_EQ(ViewOf(zip.Read(1)), "b");
      }
    });
  }
}

}  // namespace
}  // namespace Engine
