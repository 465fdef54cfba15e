/*
 * Finds the parts of a portable executable that make it an assembly. The constructor follows the
 * headers from the start of the file, records the sections and then finds the runtime header, the
 * metadata and the resources through At, which needs `_sections` to be filled. The sections are
 * kept as views of the given bytes, so those must outlive the object.
 */
#include "engine/cil/executable.h"

#include "engine/cil/cursor.h"

namespace Engine::Cil {
namespace {

constexpr size_t kMostSections = 96;

/// The address of the header that makes an executable an assembly.
uint32_t RuntimeHeaderOf(Cursor optionalHeader) {
  constexpr uint16_t kNarrow = 0x10B, kWide = 0x20B;
  constexpr uint32_t kRuntimeDirectory = 14;
  const auto magic = optionalHeader.Read<uint16_t>();
  if (magic != kNarrow && magic != kWide) Fail("The file is an executable of an unknown kind.");
  // The count of directories lies at offset 92 or 108: the magic took 2 bytes, and 90 or 106 more
  // are skipped.
  const auto directories = optionalHeader.Skip(magic == kNarrow ? 90 : 106).Read<uint32_t>();
  const auto address =
      directories > kRuntimeDirectory ? optionalHeader.Skip(kRuntimeDirectory * 8).Read<uint32_t>() : 0;
  if (!address) Fail("The file is an executable, but no assembly.");
  return address;
}

}  // namespace

Executable::Executable(std::string_view file) {
  const Cursor whole(file, "The file");
  if (!file.starts_with("MZ")) Fail("The file is no assembly.");
  Cursor header = Cursor(whole).Skip(Cursor(whole).Skip(0x3C).Read<uint32_t>());
  if (header.Take(4) != std::string_view("PE\0\0", 4)) Fail("The file is no assembly.");
  const auto sections = header.Skip(2).Read<uint16_t>();
  const auto optionalSize = header.Skip(12).Read<uint16_t>();
  const uint32_t runtimeAddress = RuntimeHeaderOf({header.Skip(2).Take(optionalSize), "The file's header"});

  if (sections > kMostSections) Fail("The file has too many sections.");
  for (size_t i = 0; i < sections; ++i) {
    const auto [loadedSize, address, size, position] = header.Skip(8).Read<std::array<uint32_t, 4>>();
    header.Skip(16);
    // `position` counts from the start of the file, hence a fresh cursor. Padding is cut off: of
    // 0x400 bytes in the file with a loaded size of 0x310, the first 0x310 stay addressable.
    _sections.push_back({address, Cursor(whole).Skip(position).Take(size).substr(0, loadedSize)});
  }

  const auto [address, size, flags, token, filesAddress, filesSize] =
      Cursor(At(runtimeAddress), "The assembly's header").Skip(8).Read<std::array<uint32_t, 6>>();
  constexpr uint32_t kNativeEntryPoint = 0x10;
  if (flags & kNativeEntryPoint) Fail("The assembly begins in machine code.");
  metadata = Cursor(At(address), "The metadata").Take(size);
  if (filesSize) resources = Cursor(At(filesAddress), "The resources").Take(filesSize);
  entryPoint = token;
}

std::string_view Executable::At(uint32_t address) const {
  for (const Section& section : _sections) {
    // The first test keeps the unsigned subtraction from wrapping around.
    if (address >= section.address && address - section.address < section.bytes.size())
      return section.bytes.substr(address - section.address);
  }
  Fail("The address {:#x} lies in no section.", address);
}

}  // namespace Engine::Cil
