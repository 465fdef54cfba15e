/*
 * Lays out what an interrupted download might have left, then completes a download over it, once
 * as one piece and once in sections. Complete fills what each section lacks and checks that the
 * result has the full length.
 */
#include <filesystem>
#include <fstream>

#include "host/net/download/files/multi_file_stream.h"
#include "host/net/download/files/normal_download_stream.h"
#include "support/fuzzing.h"

using namespace Engine;
using namespace Pivra::Impl::DL::Default;

namespace {

constexpr int64_t kSize = 10;
constexpr const char* kTag = "abc";

/// What an earlier attempt has left: the head, three parts and the destination, with "|" between them. In memory.
struct Leftovers {
  explicit Leftovers(std::string_view contents) {
    if (!mkdtemp(folder.data())) std::abort();
    // "h|0123||x" gives .head "h", .0 "0123" and .2 "x". Empty pieces make no file, so .1 and the
    // destination are absent.
    for (const char* suffix : {".head", ".0", ".1", ".2", ""}) {
      const std::string_view content = contents.substr(0, contents.find('|'));
      if (!content.empty()) std::ofstream(Destination() + suffix, std::ios::binary) << content;
      // The last piece has no "|" after it, so the step is limited to what is left.
      contents.remove_prefix(std::min(content.size() + 1, contents.size()));
    }
  }
  ~Leftovers() { std::filesystem::remove_all(folder); }
  std::string Destination() const { return folder + "/file"; }

  std::string folder = "/dev/shm/nimbra-download-XXXXXX";
};

void Complete(DownloadStream&& stream, const std::string& destination) {
  int64_t end = 0;
  for (const FileSection& section : stream.Sections()) {
    // Sections have to follow each other from 0 without gaps or overlaps, or the sum of their
    // lengths would prove nothing about the file.
    Require(section.start == end && section.downloaded >= 0 && section.Missing() >= 0, "a section is out of place");
    stream.Append(section.Next(), std::vector<uint8_t>(section.Missing()));
    end += section.length;
  }
  stream.Finish();
  Require(end == kSize && std::filesystem::file_size(destination) == kSize, "the file has another length");
  Require(!MultiFileStream::Exists(destination), "the head has stayed");
}

}  // namespace

/// Whatever lies on the disk, a download gets to its end: in sections, at the second attempt.
extern "C" int LLVMFuzzerTestOneInput(const char* data, size_t size) {
  const std::string_view contents(data, size);
  // Two folders, as the first download changes the files in its own.
  const Leftovers forOnePiece(contents), forSections(contents);
  Complete(NormalDownloadStream(forOnePiece.Destination(), kTag, kSize), forOnePiece.Destination());

  const std::string destination = forSections.Destination();
  auto attempt = [&] { Complete(MultiFileStream(destination, MFSHeadData{3, kSize, kTag}, true), destination); };
  try {
    attempt();
  } catch (const NotSupportedException&) {
    // Opens a new stream on what the refused one has left. A second refusal isn't caught and fails
    // the input.
    attempt();
  }
  return 0;
}
