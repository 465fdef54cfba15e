#include "engine/cil/storage.h"

#include <sys/mman.h>

namespace Engine::Cil {
namespace {

/// Touching fresh memory page by page takes many times as long as all the reading, so a large block asks for huge pages.
class Blocks final : public std::pmr::memory_resource {
  static constexpr size_t kHugePage = 2 << 20;

  static std::align_val_t AlignmentOf(size_t size, size_t least) {
    return std::align_val_t(size < kHugePage ? least : kHugePage);
  }
  void* do_allocate(size_t size, size_t alignment) override {
    if (size < kHugePage) return operator new(size, AlignmentOf(size, alignment));
    const size_t whole = (size + kHugePage - 1) / kHugePage * kHugePage;
    void* block = operator new(whole, AlignmentOf(size, alignment));
    madvise(block, whole, MADV_HUGEPAGE);
    return block;
  }
  void do_deallocate(void* block, size_t size, size_t alignment) override {
    operator delete(block, AlignmentOf(size, alignment));
  }
  bool do_is_equal(const memory_resource& other) const noexcept override { return this == &other; }
};

Blocks* TheBlocks() {
  static Blocks* const blocks = new Blocks;
  return blocks;
}

}  // namespace

Storage::Storage(size_t fileSize) : _memory(fileSize * 8 + 1024, TheBlocks()), _allowance(fileSize * 64 + (1 << 16)) {}

}  // namespace Engine::Cil
