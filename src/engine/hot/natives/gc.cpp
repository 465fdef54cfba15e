#include "engine/hot/natives/natives.h"

namespace Engine::Hot {
namespace {

void CollectAll(Thread& thread) { thread.runtime.heap->Collect(); }
int32_t Cycles(Thread& thread) { return static_cast<int32_t>(thread.runtime.heap->GetFigures().cycles); }
int64_t HeldBytes(Thread& thread) { return static_cast<int64_t>(thread.runtime.heap->GetFigures().bytes); }

const Natives gc("System.GC",
                 {{"CollectAll", Native<CollectAll>}, {"Cycles", Native<Cycles>}, {"Bytes", Native<HeldBytes>}});

Object* NewCell(Thread& thread, Object* target, Object* owner) {
  return target ? thread.runtime.heap->NewWeakCell(*target, owner) : nullptr;
}
Object* TargetOf(Thread& thread, Object* cell) { return cell ? thread.runtime.heap->TargetOf(*cell) : nullptr; }

const Natives weakReference("System.WeakReference", {{"NewCell", Native<NewCell>}, {"TargetOf", Native<TargetOf>}});

}  // namespace
}  // namespace Engine::Hot
