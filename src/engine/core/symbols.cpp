/*
 * Turns an address of code into a function's name and a place in a file. `SymbolAt` asks the
 * dynamic linker which library holds the address, and `FileOf` maps that library's file at its
 * first use and keeps it. The lock covers only this look-up; the search through the symbol tables
 * runs without it, since the mapping is only read.
 */
#include "engine/core/symbols.h"

#include <map>
#include <mutex>
#include <span>

#include <dlfcn.h>
#include <fcntl.h>
#include <fmt/format.h>
#include <link.h>
#include <sys/mman.h>
#include <unistd.h>

#include "engine/core/demangled.h"

namespace Engine {
namespace {

/// The program or one of its libraries, mapped for good: only the pages that are read take memory.
class ElfFile {
 public:
  explicit ElfFile(const char* path) {
    const int file = open(path, O_RDONLY | O_CLOEXEC);
    // The file then stays empty: `Items` gives nothing, and `FunctionAt` finds no name.
    if (file < 0) return;
    const auto size = static_cast<size_t>(lseek(file, 0, SEEK_END));
    void* bytes = mmap(nullptr, size, PROT_READ, MAP_PRIVATE, file, 0);
    // The mapping stays valid without the descriptor.
    close(file);
    if (bytes != MAP_FAILED) _bytes = {static_cast<const char*>(bytes), size};
  }

  const char* FunctionAt(uintptr_t offset) const {
    const auto header = Items<ElfW(Ehdr)>(0, sizeof(ElfW(Ehdr)));
    if (header.empty()) return nullptr;
    const auto sections = Items<ElfW(Shdr)>(header[0].e_shoff, header[0].e_shnum * sizeof(ElfW(Shdr)));
    for (const auto& table : sections) {
      if ((table.sh_type != SHT_SYMTAB && table.sh_type != SHT_DYNSYM) || table.sh_link >= sections.size()) continue;
      const auto names = Items<char>(sections[table.sh_link].sh_offset, sections[table.sh_link].sh_size);
      const auto symbols = Items<ElfW(Sym)>(table.sh_offset, table.sh_size);
      for (const auto *symbol = symbols.data(), *end = symbol + symbols.size(); symbol != end; ++symbol) {
        // The subtraction is unsigned, so one comparison checks both ends. For a function at 0x100
        // of size 0x40, offset 0x120 gives 0x20 and matches, while 0xF0 wraps to a huge number and
        // doesn't.
        if (offset - symbol->st_value >= symbol->st_size || ELF64_ST_TYPE(symbol->st_info) != STT_FUNC) continue;
        if (symbol->st_name < names.size()) return &names[symbol->st_name];
      }
    }
    return nullptr;
  }

 private:
  template <class T>
  std::span<const T> Items(size_t offset, size_t size) const {
    // Subtracting from the file's size, not adding to the offset, keeps damaged headers from
    // overflowing the check.
    if (offset > _bytes.size() || size > _bytes.size() - offset) return {};
    return {reinterpret_cast<const T*>(_bytes.data() + offset), size / sizeof(T)};
  }

  std::span<const char> _bytes;
};

const ElfFile& FileOf(const link_map& library) {
  static auto& mutex = *new std::mutex();
  static auto& files = *new std::map<const link_map*, ElfFile>();
  std::lock_guard lock(mutex);
  // The linker gives the program itself an empty name.
  return files.try_emplace(&library, *library.l_name ? library.l_name : "/proc/self/exe").first->second;
}

}  // namespace

Symbol SymbolAt(const void* address) {
  Dl_info info;
  link_map* library = nullptr;
  if (!dladdr1(address, &info, reinterpret_cast<void**>(&library), RTLD_DL_LINKMAP))
    return {"", fmt::format("{}", address)};
  const uintptr_t offset = reinterpret_cast<uintptr_t>(address) - library->l_addr;
  const std::string_view path = info.dli_fname;
  const char* name = FileOf(*library).FunctionAt(offset);
  return {name ? Demangled(name) : "", fmt::format("{}+{:#x}", path.substr(path.rfind('/') + 1), offset)};
}

}  // namespace Engine
