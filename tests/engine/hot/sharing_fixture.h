#pragma once

#include <numeric>
#include <thread>

#include "border_fixture.h"

namespace Harbour {

/// What a host keeps for hot code, and lets it change.
class Store {
  REFLECT()
 public:
  Array<int> counts{1, 2, 3};
  Array<bool> flags{true, false};
  Array<Text> names{"tea", "salt"};
  Array<Engine::Ref<Buoy>> buoys = Array<Engine::Ref<Buoy>>(2);
  Array<Array<float>> rows = Array<Array<float>>(2);
  Value anything;

  int Sum() const { return std::accumulate(counts.begin(), counts.end(), 0); }
  void Double() {
    for (int& count : counts) count *= 2;
  }
  Text Names() const { return fmt::format("{}", fmt::join(names, ",")); }
  /// Rows that are made for the caller, and one that the store keeps.
  std::shared_ptr<std::vector<Array<Text>>> Table() const {
    return std::make_shared<std::vector<Array<Text>>>(std::initializer_list<Array<Text>>{{"oil"}, names, names});
  }
  void Rename(int index, Text name) { names.Set(index, std::move(name)); }
  void RenameAround(Action<> call) {
    Rename(0, "salt");
    call();
    Rename(1, "tea");
  }
  void RenameOnAnotherThread() {
    std::thread([&] { RenameAround([] {}); }).join();
  }
  int Buoys() const {
    return static_cast<int>(std::ranges::count_if(buoys, [](const auto& buoy) { return bool(buoy); }));
  }
  /// Replaces the rows of an array that belongs to the caller, and keeps it.
  void Measure(Array<Array<float>> given) {
    rows = given;
    for (size_t i = 0; i < rows.Length(); ++i) rows.Set(i, Array<float>(3));
  }
  float At(int row, int column) const { return rows[row][column]; }

  void Keep(Value value) { anything = std::move(value); }
  Text Kept() const;  ///< As JSON would have it.
  void Forget() { _forgotten = std::exchange(anything, {}).Shared(); }
  bool IsForgotten() const { return _forgotten.expired(); }
  void AddToKept(Value item);

  /// Gives whether there is one.
  static bool Find(std::string_view name, MARK(Out) std::shared_ptr<Boat>& boat, MARK(Out) Vector3& place) {
    if (name != "Gull") return false;
    boat = std::make_shared<Boat>(name);
    place = {1, 2, 3};
    return true;
  }
  static void Renew(Engine::Ref<Buoy>& buoy, Array<int>& numbers) {
    buoy = spare.get();
    numbers = {4, 5};
  }
  static inline std::shared_ptr<Buoy> spare = std::make_shared<Buoy>();

  /// What the log would show of an error that the host itself catches.
  static Text Complain() {
    try {
      throw Engine::InvalidOperationException("Empty.");
    } catch (const Engine::Exception& error) {
      return error.ToText();
    }
  }

  // The host's listener joins and leaves those of hot code.
  Action<int> counted;
  static inline int heard = 0;
  static void Hear(int count) { heard += count; }
  void Join() { counted += &Hear; }
  void Leave() { counted -= &Hear; }
  void Count(int count) { counted(count); }

 private:
  std::weak_ptr<void> _forgotten;
};

}  // namespace Harbour
