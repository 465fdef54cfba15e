/*
 * Records the return addresses of the calling thread and turns them into readable frames later, on
 * request. The constructor notes a window of addresses and where hot code stands. `Frames` names
 * that window through a cache shared by all threads. `HostFrames` and `MixedFrames` build on it:
 * one cuts out the interpreter's stretch, the other puts the hot code's own frames there.
 */
#include "engine/core/call_stack.h"

#include <algorithm>
#include <mutex>
#include <unordered_map>

#include <execinfo.h>

#include "engine/core/frame_name.h"
#include "engine/core/symbols.h"
#include "engine/core/text_builder.h"
#include "engine/core/unicode.h"

namespace Engine {
namespace {

constexpr std::string_view kInnerWorkings[] = {"std.", "std:", "__gnu_cxx", "Engine.Delegate", "Engine:MakeShared ("};
constexpr std::string_view kInterpreter[] = {"Engine.Hot.", "Engine.Hot:"};
/// The calls that the type table makes for the interpreter.
constexpr std::string_view kThunks[] = {"Engine.Members", "Engine.Detail", "Engine:Run (", "Engine.TypeInfo:Create ("};

std::atomic<const CallStack::HotFrames*> hotFrames{nullptr};

const void* HotPlace() {
  const CallStack::HotFrames* hot = hotFrames;
  return hot ? hot->place() : nullptr;
}

template <const auto& Beginnings>
bool IsOneOf(std::string_view frame) {
  return std::ranges::any_of(Beginnings, [&](std::string_view beginning) { return frame.starts_with(beginning); });
}

/// Empty for a frame that isn't shown.
std::string NameOf(const void* returnAddress) {
  // After a call that never returns, the next byte may belong to the next function.
  const Symbol symbol = SymbolAt(static_cast<const char*>(returnAddress) - 1);
  if (symbol.name.empty()) return symbol.place;
  std::string name = FrameName(symbol.name);
  return IsOneOf<kInnerWorkings>(name) ? "" : name;
}

/// From where the host first calls the interpreter to where that last calls the host. Empty when it doesn't run.
auto InterpreterIn(std::vector<std::string_view>& frames) {
  auto begin = std::ranges::find_if(frames, IsOneOf<kInterpreter>);
  if (begin == frames.end()) return std::ranges::subrange(begin, begin);
  while (begin != frames.begin() && IsOneOf<kThunks>(begin[-1])) --begin;
  // The search from the back finds the outermost interpreter frame, and `base()` points just past
  // it. Of the frames Log, Hot, Host, Hot, main the range covers the middle three, so host code
  // between two runs of the interpreter belongs to it.
  return std::ranges::subrange(begin, std::find_if(frames.rbegin(), frames.rend(), IsOneOf<kInterpreter>).base());
}

}  // namespace

CallStack::CallStack(const void* from, const void* until) {
  const auto all = _addresses.begin();
  const auto end = all + backtrace(_addresses.data(), static_cast<int>(_addresses.size()));
  auto begin = std::find(all, end, from);
  // A `from` that isn't found gives the stack from its innermost frame. An `until` that isn't
  // found, such as null, lets the window run to the last address, the 64th at most.
  if (begin == end) begin = all;
  _begin = begin - all;
  _end = std::find(begin, end, until) - all;
  _hotPlace = HotPlace();
}

std::vector<std::string_view> CallStack::Frames() const {
  static auto& mutex = *new std::mutex();
  // Entries are never removed, and the map's nodes stay put when it grows, so views of the names
  // remain valid. Hidden frames are kept as empty strings, which saves naming them again.
  static auto& names = *new std::unordered_map<const void*, std::string>();
  std::vector<std::string_view> frames;
  frames.reserve(_end - _begin);
  std::lock_guard lock(mutex);
  for (size_t i = _begin; i < _end; ++i) {
    auto [known, isNew] = names.try_emplace(_addresses[i]);
    if (isNew) known->second = NameOf(_addresses[i]);
    if (!known->second.empty()) frames.push_back(known->second);
  }
  return frames;
}

std::vector<std::string_view> CallStack::HostFrames() const {
  std::vector<std::string_view> frames = Frames();
  const auto interpreter = InterpreterIn(frames);
  frames.erase(interpreter.begin(), interpreter.end());
  return frames;
}

std::vector<Text> CallStack::MixedFrames() const {
  std::vector<std::string_view> frames = Frames();
  const auto interpreter = InterpreterIn(frames);
  std::vector<Text> hot;
  // Only an equal place lets the interpreter's present frames stand for those of the time when the
  // stack was taken. Otherwise the frames keep their host names.
  if (_hotPlace && _hotPlace == HotPlace()) hot = Unicode::SplitLines(hotFrames.load()->describe());
  if (interpreter.empty() || hot.empty()) return {frames.begin(), frames.end()};
  std::vector<Text> mixed(frames.begin(), interpreter.begin());
  mixed.insert(mixed.end(), hot.begin(), hot.end());
  mixed.emplace_back(kEndOfHotCode);
  mixed.insert(mixed.end(), interpreter.end(), frames.end());
  return mixed;
}

Text CallStack::ToText() const {
  TextBuilder text;
  for (const Text& frame : MixedFrames()) (text += frame.View()) += '\n';
  return text.Take();
}

void CallStack::SetHotFrames(const HotFrames* frames) { hotFrames = frames; }

}  // namespace Engine
