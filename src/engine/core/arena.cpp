#include "engine/core/arena.h"

#include <cstdlib>

namespace Engine {

/// Neighbours mostly go one after the other: their chunk is told once for all of them.
struct Arena::Freed {
  Chunk* chunk = nullptr;
  uint32_t count = 0;
  bool isThreadEnding = false;

  /// Apart from the rest, because what has a destructor is reached by a call.
  struct End {
    ~End() {
      _freed.Tell();
      _freed.isThreadEnding = true;
    }
  };
  void Begin(Chunk* next) noexcept {
    static thread_local End end;
    Tell();
    chunk = next;
  }
  void Tell() noexcept {
    if (chunk) Release(chunk, count);
    chunk = nullptr;
    count = 0;
  }
};

constinit thread_local Arena* Arena::_current = nullptr;
constinit thread_local Arena::Freed Arena::_freed;

void Arena::Free(void* block) noexcept {
  auto* chunk = reinterpret_cast<Chunk*>(reinterpret_cast<uintptr_t>(block) & ~(kChunkSize - 1));
  Freed& freed = _freed;
  if (chunk != freed.chunk) freed.Begin(chunk);
  ++freed.count;
  // A large block is alone in its chunk, which must go at once. Only a chunk's first block can be one.
  const bool isFirst = static_cast<char*>(block) - reinterpret_cast<char*>(chunk) < 32;
  if (freed.isThreadEnding || (isFirst && chunk->live.load(std::memory_order_relaxed) == freed.count)) freed.Tell();
}

void* Arena::AllocateInNext(size_t size) {
  constexpr size_t kHeader = 16;
  // Room for the allocator's own notes, so that one chunk can begin right after another.
  constexpr size_t kRoom = kChunkSize - 64;
  // What is large gets a chunk of its own, which only has to begin like the others.
  bool isLarge = size > kRoom / 4;
  void* memory = nullptr;
  if (posix_memalign(&memory, kChunkSize, isLarge ? kHeader + size : kRoom) != 0) throw std::bad_alloc();
  char* start = static_cast<char*>(memory) + kHeader;
  if (isLarge) {
    new (memory) Chunk{1};
    return start;
  }
  Close();
  _chunk = new (memory) Chunk{kOpen};
  _at = start + size;
  _end = static_cast<char*>(memory) + kRoom;
  _count = 1;
  return start;
}

void Arena::Close() noexcept {
  if (_chunk) Release(_chunk, kOpen - _count);
}

void Arena::Release(Chunk* chunk, uint32_t count) noexcept {
  if (chunk->live.fetch_sub(count, std::memory_order_acq_rel) == count) std::free(chunk);
}

}  // namespace Engine
