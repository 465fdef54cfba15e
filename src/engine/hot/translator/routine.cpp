#include "engine/hot/translator/routine.h"

#include "engine/cil/image.h"
#include "engine/hot/translator/importer.h"

namespace Engine::Hot {
namespace {

using namespace Translation;

constexpr size_t kInliningBudget = 3000;
constexpr int kMostRounds = 5;

void Improve(Graph& graph) {
  Straighten(graph);
  for (int round = 1; round <= kMostRounds; ++round) {
    Propagate(graph);
    Prune(graph);
    if (!Straighten(graph) && round > 1) break;
  }
  if (graph.blocks.size() == 1) return;
  Order(graph);
  if (!CopyShortBlocks(graph)) return;
  Straighten(graph);
  Propagate(graph);
  Prune(graph);
  Straighten(graph);
  Order(graph);
}

/// Throws the error that is being handled again, as the first of these kinds that it is, with `place` after its message.
template <class Kind, class... Others>
[[noreturn]] void RethrowAt(const Exception& error, const std::string& place) {
  if (dynamic_cast<const Kind*>(&error)) throw Kind(fmt::format("{} In {}.", error.Message(), place));
  if constexpr (sizeof...(Others) > 0) RethrowAt<Others...>(error, place);
  else throw;
}

Routine Attempt(Runtime& runtime, Method& method, size_t inliningBudget, bool& hasInlined) {
  Builder builder(runtime);
  std::optional<Importer> importer;
  try {
    importer.emplace(builder, method, inliningBudget).ImportRoutine();
    hasInlined = builder.graph.sites.size() > 1;
    Improve(builder.graph);
    Schedule(builder.graph);
    return LayOut(std::move(builder.graph));
  } catch (const Exception& error) {
    RethrowAt<InvalidProgramException, NotSupportedException, TypeLoadException, MissingMethodException,
              MissingFieldException, Cil::BadImageFormatException>(
        error, method.FullName() + (importer ? importer->Position() : ""));
  }
}

}  // namespace

Routine Translate(Runtime& runtime, Method& method) {
  bool hasInlined = false;
  try {
    return Attempt(runtime, method, kInliningBudget, hasInlined);
  } catch (const InvalidProgramException&) {
    // It may be the other methods' variables that made the frame too large.
    if (!hasInlined) throw;
  }
  return Attempt(runtime, method, 0, hasInlined);
}

}  // namespace Engine::Hot
