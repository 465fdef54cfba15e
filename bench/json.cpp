/*
 * Compares reading and writing JSON trees with RapidJSON, and mapping JSON to records with
 * nlohmann's library. Two benchmarks work on a generated document of 10 MB, the third on 100,000
 * flat records. The texts, and the trees to be written, are made before Compare is called, so that
 * they stay out of the two functions it is given.
 */
#include "json.h"

#include <random>

#include <benchmark/benchmark.h>
#include <nlohmann/json.hpp>
#include <rapidjson/document.h>
#include <rapidjson/writer.h>

#include "compare.h"
#include "host/base/json/lm_json.h"

namespace Lumora::Corla {

/// `Score` as the yardstick knows it.
struct PlainScore {
  int32_t id = 0;
  std::string name;
  double points = 0;
  bool isBest = false;
  std::vector<int32_t> steps;
};
// The generated functions use the member names as keys, so these have to match those of Score,
// which is read from the same text. They are found through the namespace of the type, so this line
// can't move into the unnamed one below.
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(PlainScore, id, name, points, isBest, steps)

namespace {

/// Records with texts, numbers of all lengths, lists and objects inside. Of a game's files, "sa-libs.json" can become so
/// large: it has all keyframe animations, and the game doesn't start before they are read. That is what the reader's arena
/// is for, and why it takes digits eight at a time.
std::string MixedDocument(size_t size) {
  // The seed is fixed, so that each run of the program works on the same document.
  std::mt19937 random(7);
  auto below = [&](unsigned limit) { return random() % limit; };
  // Joins words of 3 to 10 letters. The count has already gone down when the space is added, so
  // the last word gets none.
  auto words = [&](unsigned count) {
    std::string text;
    while (count--) {
      for (unsigned length = 3 + below(8); length; --length) text += static_cast<char>('a' + below(26));
      if (count) text += ' ';
    }
    return text;
  };
  std::string out = "[";
  // The size is checked before each record, so the result can be longer by part of one. It has to
  // be above 1: without any record, the opening bracket itself would be overwritten below.
  for (int id = 100'000; out.size() < size; ++id) {
    // The raw text leaves the escapes in place for the readers to decode. Cents are padded to two
    // digits, so 3 and 5 give 3.05.
    out += fmt::format(
        R"({{"id":{},"name":"{}","title":"\u5c0f\u732b {}\n","price":{}.{:02},"enabled":{},"parent":null,)"
        R"("tags":["{}","{}","{}"],"position":{{"x":{:.6f},"y":{:.6f},"z":{:.4f}}},)"
        R"("scores":[{},{},{},{},{}],"description":"{}"}},)",
        id, words(2), words(1), below(500), below(100), below(2) ? "true" : "false", words(1), words(1), words(1),
        below(1'000'000) / 977.0, below(1'000'000) / 37.0, below(1000) / 7.0, below(10), below(100), below(1000),
        below(100'000), below(10'000'000), words(4 + below(8)));
  }
  // Turns the comma after the last record into the closing bracket.
  out.back() = ']';
  return out;
}

void ReadTreeBesideRapidJson(benchmark::State& state) {
  Engine::Text text = MixedDocument(10 << 20);
  Compare(
      state, [&] { return LMJson::Deserialize(text); },
      [&] {
        auto document = std::make_unique<rapidjson::Document>();
        // Parse copies the strings it finds, so the text stays whole for the next round.
        document->Parse(text.CString());
        return document;
      });
}
BENCHMARK(ReadTreeBesideRapidJson)->UseManualTime()->Unit(benchmark::kMillisecond)->MinTime(3);

void WriteTreeBesideRapidJson(benchmark::State& state) {
  Engine::Text text = MixedDocument(10 << 20);
  LMJsonObjectPtr tree = LMJson::Deserialize(text);
  rapidjson::Document document;
  document.Parse(text.CString());
  Compare(
      state, [&] { return LMJson::Serialize(tree); },
      [&] {
        auto buffer = std::make_unique<rapidjson::StringBuffer>();
        rapidjson::Writer<rapidjson::StringBuffer> writer(*buffer);
        document.Accept(writer);
        return buffer;
      });
}
BENCHMARK(WriteTreeBesideRapidJson)->UseManualTime()->Unit(benchmark::kMillisecond)->MinTime(3);

void MapRecordsBesideNlohmann(benchmark::State& state) {
  std::vector<PlainScore> scores;
  for (int i = 0; i < 100'000; ++i)
    scores.push_back({i, fmt::format("player {}", i), i / 8.0, i % 7 == 0, {i, i % 10, 3}});
  Engine::Text text = nlohmann::json(scores).dump();
  // Both sides read the text into a tree first and then make the records from that.
  Compare(
      state, [&] { return LMJson::Deserialize(text)->To<std::vector<Score>>(); },
      [&] { return nlohmann::json::parse(text.View()).get<std::vector<PlainScore>>(); });
}
BENCHMARK(MapRecordsBesideNlohmann)->UseManualTime()->Unit(benchmark::kMillisecond)->MinTime(3);

}  // namespace
}  // namespace Lumora::Corla
