#include "packer/assembly.h"

#include <algorithm>
#include <cstring>
#include <regex>

#include "engine/files/digest.h"
#include "engine/files/files.h"
#include "engine/files/temporary_folder.h"
#include "packer/hints.h"
#include "packer/process.h"

namespace Packer {
namespace {

using Engine::Bytes;

/// The innermost place at which the compiler itself has broken down: "InternalErrorException: ./Ball.cs(12,7): ..."
bool ReportBreakdown(const std::string& output, Mistakes& mistakes) {
  static const std::regex kPlace(R"(InternalErrorException: (?:\./)?([^()]+)\((\d+),\d+\): (?:\S*<(\w+)>__\d+ )?)");
  std::smatch place;
  for (std::sregex_iterator found(output.begin(), output.end(), kPlace), end; found != end; ++found) place = *found;
  if (place.empty()) return false;
  mistakes.Add(place[1], std::stoll(place[2]),
               place[3].length()
                   ? fmt::format("The C# compiler breaks down at `out var {}' in a method with `await' or "
                                 "`yield'. Write the variable's type in place of `var'.",
                                 place[3].str())
                   : "The C# compiler breaks down at this. Write it in another way.");
  return true;
}

/// "Ball.cs(12,7): error CS0103: The name ..." Whatever else the compiler prints concerns no file.
void ReportErrors(const std::string& output, Mistakes& mistakes) {
  static const std::regex kError(R"((?:(?:\./)?(.+?)\((\d+)(?:,\d+\+?)?\): )?error (CS\d+: .*))");
  std::istringstream lines(output);
  bool isKnown = false;
  for (std::string line; std::getline(lines, line);) {
    std::smatch parts;
    if (!std::regex_match(line, parts, kError)) continue;
    mistakes.Add(parts[1], parts[2].length() ? std::stoll(parts[2]) : 0, WithHint(parts[3]));
    isKnown = true;
  }
  if (!isKnown && !ReportBreakdown(output, mistakes)) mistakes.Add("", 0, "The C# compiler failed. " + output);
}

/// The compiler gives every assembly a new id. One that follows from the content instead lets equal code stay equal.
void MakeRepeatable(const Bytes& assembly) {
  constexpr size_t kIdSize = 16;
  const std::string_view all = Engine::ViewOf(assembly);
  const size_t root = all.find("BSJB"), stream = all.find(std::string_view("#GUID\0", 6), root);
  if (root == all.npos || stream == all.npos) return;
  uint32_t offset = 0;
  std::memcpy(&offset, all.data() + stream - 8, sizeof offset);
  if (root + offset + kIdSize > all.size()) return;
  uint8_t* id = assembly.Data() + root + offset;
  std::fill_n(id, kIdSize, uint8_t{0});
  std::ranges::copy(Engine::Digest::Of(Engine::Digest::Kind::Md5, assembly.Span()), id);
}

}  // namespace

Bytes Compile(const Code& code, const std::string& folder, const std::string& name, Mistakes& mistakes) {
  const Engine::TemporaryFolder temporary;
  const std::string assembly = (temporary / (name + ".dll")).String();
  std::vector<std::string> command{
      "mcs",
      "-nologo",
      "-target:library",
      "-langversion:7.2",
      "-warn:2",
      "-warnaserror:0114",  // an OnUpdate without `override` would never be called
      "-optimize+",
      "-r:System.Numerics",
      "-r:" + code.reference,
      "-out:" + assembly};
  // A name such as "-out:x.cs" would be taken for an option.
  for (const std::string& file : code.files) command.push_back(file.starts_with('/') ? file : "./" + file);
  command.push_back((temporary / "more.cs").String());  // also when it is empty, since every game has an assembly
  Engine::Files::WriteAll(command.back(), Engine::BytesOf(code.more));
  const ProcessResult result = RunProcess(command, folder);
  if (result.exitCode != 0) {
    ReportErrors(result.output, mistakes);
    return nullptr;
  }
  Bytes bytes = Engine::Files::ReadAll(assembly);
  MakeRepeatable(bytes);
  return bytes;
}

}  // namespace Packer
