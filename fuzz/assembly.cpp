/*
 * Feeds assemblies to a Hot::Domain, which loads, checks and runs them under a watchdog. Mutator
 * makes most new inputs: it reads the assembly, picks a table cell, signature, exception clause or
 * instruction, and overwrites it without moving anything else. Inputs it can't read, and one seed
 * in 16, go to libFuzzer's own mutation.
 */
#include <future>
#include <random>

#include "engine/cil/decoder.h"
#include "engine/cil/encodings.h"
#include "engine/cil/executable.h"
#include "engine/core/console.h"
#include "engine/hot/domain.h"

using namespace Engine;
using namespace Engine::Cil;

extern "C" size_t LLVMFuzzerMutate(char* data, size_t size, size_t maxSize);

namespace {

/// Changes an assembly in place so that it mostly still reads: blind changes hardly get past the reader.
class Mutator {
 public:
  // Reads the same bytes that are changed later. Bytes that are no assembly already throw here,
  // which LLVMFuzzerCustomMutator catches.
  Mutator(std::span<char> bytes, unsigned seed)
      : _bytes(bytes), _executable({bytes.data(), bytes.size()}), _metadata(_executable.metadata), _random(seed) {}

  void Mutate() {
    // Of ten draws, two change a cell, two a blob, one the clauses of a body and five its code.
    switch (Below(10)) {
      case 0:
      case 1: return ChangeCell();
      case 2:
      case 3: return ChangeBlob();
      case 4: return Scramble(AnyBody().clauses);
      default: return ChangeCode();
    }
  }

 private:
  size_t Below(size_t end) { return end ? _random() % end : 0; }
  // Turns a view from the reader back into a writable place by its distance from the start, so the
  // view has to point into _bytes. An empty one may point anywhere and is answered before the
  // subtraction.
  std::span<char> Writable(std::string_view place) {
    return place.empty() ? std::span<char>() : _bytes.subspan(place.data() - _bytes.data(), place.size());
  }
  // Keeps the length: what is too long is cut, what is too short is filled with zeros. The text is
  // taken as a copy because it often comes from the bytes being overwritten.
  void Overwrite(std::string_view place, std::string with) {
    with.resize(place.size());  // With `nop`.
    std::ranges::copy(with, Writable(place).begin());
  }
  void Scramble(std::string_view place) {
    if (place.empty()) return;
    char& byte = Writable(place)[Below(place.size())];
    // Up to 2 more or less, one bit flipped, a small number, or any byte. From 0x10 the first
    // gives 0x0E to 0x12, and the second 0x18 if bit 3 is drawn.
    const size_t choices[] = {byte + Below(5) - 2, byte ^ size_t{1} << Below(8), Below(0x20), Below(0x100)};
    byte = static_cast<char>(choices[Below(std::size(choices))]);
  }

  Token AnyRow(Table table) {
    if (!_metadata.Count(table)) Fail("No rows.");
    // Rows count from 1: a table of three gives 1, 2 or 3.
    return {table, static_cast<uint32_t>(1 + Below(_metadata.Count(table)))};
  }
  // Column 0 of MethodDef is the address of the method's body.
  RawBody AnyBody() { return RawBody(_executable.At(_metadata.Number(AnyRow(Table::MethodDef), 0))); }

  void ChangeCell() {
    std::vector<Table> tables;
    for (auto table = Table::Module; table != Table::None; table = static_cast<Table>(static_cast<int>(table) + 1)) {
      if (_metadata.Count(table)) tables.push_back(table);
    }
    const Token row = AnyRow(tables.empty() ? Table::None : tables[Below(tables.size())]);
    // A table may have fewer than six columns, so an empty cell leads to a lower column, as from 5
    // to one of 0 to 4. This ends only because column 0 has a cell.
    size_t column = Below(6);
    while (_metadata.Cell(row, column).empty()) column = Below(column);
    // A value from the same column of another row has the same width and is likely to make sense
    // there.
    if (Below(2)) Overwrite(_metadata.Cell(row, column), std::string(_metadata.Cell(AnyRow(row.table), column)));
    else Scramble(_metadata.Cell(row, column));
  }

  void ChangeBlob() {
    using enum Table;
    // The columns that point to signatures, and for CustomAttribute to its value.
    constexpr std::pair<Table, size_t> kBlobs[] = {
        {Field, 2},    {MethodDef, 4},  {MemberRef, 2},      {StandAloneSig, 0},
        {TypeSpec, 0}, {MethodSpec, 1}, {CustomAttribute, 2}};
    const auto [table, column] = kBlobs[Below(std::size(kBlobs))];
    Scramble(_metadata.Blob(AnyRow(table), column));
  }

  struct Piece {
    std::string_view whole;
    Operand operand;
  };
  std::vector<Piece> AnyCode() {
    // Indexed by the value of Operand, so the order has to follow that enumeration. Targets
    // doesn't use its entry: a count of 3 means 12 more bytes. The product is taken in size_t,
    // where a huge count can't wrap round to a small one.
    constexpr uint8_t kOperandSizes[] = {0, 1, 1, 2, 4, 8, 4, 8, 1, 4, 0, 4, 4, 4, 4, 4};
    std::vector<Piece> pieces;
    for (Cursor code(AnyBody().code, "Code"); !code.IsAtEnd();) {
      const std::string_view rest = code.Rest();
      const Operand operand = ReadEncoding(code).operand;
      code.Skip(
          operand == Operand::Targets ? size_t{4} * code.Read<uint32_t>() : kOperandSizes[static_cast<int>(operand)]);
      pieces.push_back({rest.substr(0, rest.size() - code.Rest().size()), operand});
    }
    if (pieces.empty()) Fail("No code.");
    return pieces;
  }

  /// Any instruction of one byte that takes the same operand.
  char CodeFor(Operand operand) {
    // If only one code of the 256 fits, about 2% of the calls don't find it and return 0.
    for (int tries = 0; tries < 1000; ++tries) {
      const auto code = static_cast<uint8_t>(Below(0x100));
      if (const Encoding* encoding = FindEncoding(code); encoding && encoding->operand == operand)
        return static_cast<char>(code);
    }
    return 0;
  }

  void ChangeCode() {
    const std::vector<Piece> code = AnyCode(), other = Below(2) ? code : AnyCode();
    const size_t at = Below(code.size());
    const auto [whole, operand] = code[at];
    // The last instruction is its own successor. Swapping it then writes its bytes twice, cut back
    // to the first copy, and changes nothing.
    const std::string_view next = code[std::min(at + 1, code.size() - 1)].whole;
    switch (Below(6)) {
      case 0: return Overwrite(whole, CodeFor(operand) + std::string(whole.substr(1)));
      // The second byte of an instruction with an operand, or the first of one without.
      case 1: return Scramble(whole.substr(operand != Operand::None, 1));
      case 2: return Scramble(whole);
      case 3: return Overwrite({whole.begin(), next.end()}, std::string(next) + std::string(whole));
      default:
        // Looks for a different instruction with the same kind of operand, from this method or
        // another; after 20 misses the place is filled with zeros.
        for (size_t tries = 0; tries < 20; ++tries) {
          const Piece& piece = other[Below(other.size())];
          if (piece.operand == operand && piece.whole != whole) return Overwrite(whole, std::string(piece.whole));
        }
        return Overwrite(whole, "");
    }
  }

  std::span<char> _bytes;
  const Executable _executable;
  const Metadata _metadata;
  std::minstd_rand _random;
};

/// A guest may loop or sleep for ever; then the host must be able to end it.
void RunBriefly(Hot::Domain& domain) {
  // Declared before the promise so that it is destroyed after it. The other way round, its
  // destructor would wait for the task while the promise was still whole, and each short run would
  // last the full 100 ms.
  std::future<void> watchdog;
  std::promise<void> done;  // Broken on the way out, which ends the wait.
  watchdog = std::async(std::launch::async, [&domain, end = done.get_future()] {
    if (end.wait_for(std::chrono::milliseconds(100)) == std::future_status::timeout) domain.Dispose();
  });
  domain.RunMain({});
}

}  // namespace

extern "C" int LLVMFuzzerInitialize(int*, char***) {
  Console::SetHandler([](const Console::Line&) {});
  return 0;
}

extern "C" size_t LLVMFuzzerCustomMutator(char* data, size_t size, size_t maxSize, unsigned seed) {
  // Each try has another seed, as a draw may hit an empty table or a method without code. The size
  // stays the same, so maxSize matters only to the fallback.
  for (unsigned tries = 0; seed % 16 != 0 && tries < 8; ++tries) {
    try {
      Mutator({data, size}, seed + tries * 7919).Mutate();
      return size;
    } catch (const BadImageFormatException&) {
    }
  }
  return LLVMFuzzerMutate(data, size, maxSize);
}

extern "C" int LLVMFuzzerTestOneInput(const char* data, size_t size) {
  auto ignore = [](std::string_view) {};
  Hot::Domain domain({.heapLimit = 8 << 20, .stressesHeap = true, .output = ignore, .errorOutput = ignore});
  try {
    domain.Load({data, size});
    domain.Check();
    RunBriefly(domain);
  } catch (const Exception&) {
  }
  return 0;
}
