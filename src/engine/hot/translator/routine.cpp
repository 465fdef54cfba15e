/*
 * Turns a method's CIL into a `Routine`: an importer fills the builder's graph, passes rework that
 * graph in place, and `LayOut` consumes it to give the finished steps. `Translate` starts with
 * inlining and the full passes and falls back to the least work; `Draft` goes straight to the
 * least work, and only for methods without loops. `FindGaps` wants nothing but the gaps and runs
 * no pass.
 */
#include "engine/hot/translator/routine.h"

#include "engine/cil/image.h"
#include "engine/hot/translator/draft.h"
#include "engine/hot/translator/importer.h"

namespace Engine::Hot {
namespace {

using namespace Translation;

constexpr size_t kInliningBudget = 3000;
constexpr int kMostRounds = 5;

// A first round in which `Straighten` changes nothing is still followed by a second; from then on
// such a round is the last. `CopyShortBlocks` asks whether a block's successor has the next index,
// so `Order` has to come before it, and again once the copies have changed the graph.
void Improve(Graph& graph) {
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

enum class Effort : uint8_t { Full, Least };

Routine Attempt(Runtime& runtime, Method& method, Effort effort) {
  Builder builder(runtime);
  // Declared outside the `try` so that the handler can ask it for the position. It is still empty
  // when its constructor threw; then the method alone is named.
  std::optional<Importer> importer;
  try {
    importer.emplace(builder, method, effort == Effort::Full ? kInliningBudget : 0).ImportRoutine();
    Straighten(builder.graph);
    if (effort == Effort::Full) {
      Improve(builder.graph);
      Schedule(builder.graph);
    } else {
      Prune(builder.graph);
    }
    return LayOut(std::move(builder.graph));
  } catch (const Exception& error) {
    RethrowAt<InvalidProgramException, NotSupportedException, TypeLoadException, MissingMethodException,
              MissingFieldException, Cil::BadImageFormatException>(
        error, method.FullName() + (importer ? importer->Position() : ""));
  }
}

}  // namespace

std::optional<Routine> Draft(Runtime& runtime, Method& method) {
  if (OutlineOf(runtime, method).hasLoop) return std::nullopt;
  return Attempt(runtime, method, Effort::Least);
}

Routine Translate(Runtime& runtime, Method& method) {
  try {
    return Attempt(runtime, method, Effort::Full);
  } catch (const InvalidProgramException&) {
    // A huge method may still fit without the work of the passes, the values that they keep, and inlined variables.
    return Attempt(runtime, method, Effort::Least);
  }
}

std::vector<std::string> FindGaps(Runtime& runtime, Method& method) {
  Builder builder(runtime);
  Importer(builder, method, 0).LookUpAll();
  return std::move(builder.graph.gaps);
}

}  // namespace Engine::Hot
