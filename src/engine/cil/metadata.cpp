/*
 * Gives access to the tables and heaps in an assembly's metadata. The constructor finds the
 * streams, ReadTables works out where each table's rows and columns lie from the schemas below,
 * and CheckColumn then tests the indices in them. The accessors rely on those tests and don't
 * repeat them: Cell finds the bytes, Number reads them, and Name, Blob, Link and List interpret
 * the number.
 */
#include "engine/cil/metadata.h"

#include <algorithm>
#include <bit>
#include <span>

#include "engine/cil/cursor.h"

namespace Engine::Cil {
namespace {

using enum Table;

// `None` follows the last real table, so its value is their count.
constexpr size_t kTables = static_cast<size_t>(None);
// The end of a name is sought within this many bytes, which bounds the work for a heap without
// terminators. The longest name has 4095 bytes.
constexpr size_t kLongestName = 4096;

struct Column {
  enum class Kind : uint8_t { Absent, Short, Long, Name, Blob, Guid, Index, List } kind = Kind::Absent;
  /// What an index may point into. Its low bits choose among several.
  std::span<const Table> targets;

  // One target needs 0 bits, three need bit_width(2) = 2, and the 22 of `kAttributed` need
  // bit_width(21) = 5.
  int TagBits() const { return std::bit_width(targets.size() - 1); }
};

// Gives each list of targets an array with static storage, so that the span in a Column stays
// valid.
template <Table... Targets>
constexpr Table kTargets[] = {Targets...};
template <Table... Targets>
constexpr Column kIndex{Column::Kind::Index, kTargets<Targets...>};
template <Table Target>
constexpr Column kList{Column::Kind::List, kTargets<Target>};

constexpr Column kShort{Column::Kind::Short}, kLong{Column::Kind::Long};
constexpr Column kName{Column::Kind::Name}, kBlob{Column::Kind::Blob}, kGuid{Column::Kind::Guid};
// The order of the targets is part of the format, since the tag is a position in it: 0 is TypeDef,
// 1 is TypeRef and 2 is TypeSpec.
constexpr Column kType = kIndex<TypeDef, TypeRef, TypeSpec>;
constexpr Column kMethod = kIndex<MethodDef, MemberRef>;
constexpr Column kImplementation = kIndex<File, AssemblyRef, ExportedType>;
constexpr Column kAttributed =
    kIndex<MethodDef, Field, TypeRef, TypeDef, Param, InterfaceImpl, MemberRef, Module, DeclSecurity, Property, Event,
           StandAloneSig, ModuleRef, TypeSpec, Assembly, AssemblyRef, File, ExportedType, ManifestResource,
           GenericParam, GenericParamConstraint, MethodSpec>;

struct Schema {
  const char* name;
  Column columns[9];  ///< None for the tables of files that were edited in place.
};

// Rows must stand in the order of the enumeration Table, whose values index them, and columns in
// the order of the file. A `None` among targets holds the place of a tag without a table: in the
// second column of CustomAttribute, tags 2 and 3 mean MethodDef and MemberRef, and the others are
// refused by CheckColumn.
constexpr Schema kSchemas[kTables] = {
    {"Module", {kShort, kName, kGuid, kGuid, kGuid}},
    {"TypeRef", {kIndex<Module, ModuleRef, AssemblyRef, TypeRef>, kName, kName}},
    {"TypeDef", {kLong, kName, kName, kType, kList<Field>, kList<MethodDef>}},
    {"FieldPtr"},
    {"Field", {kShort, kName, kBlob}},
    {"MethodPtr"},
    {"MethodDef", {kLong, kShort, kShort, kName, kBlob, kList<Param>}},
    {"ParamPtr"},
    {"Param", {kShort, kShort, kName}},
    {"InterfaceImpl", {kIndex<TypeDef>, kType}},
    {"MemberRef", {kIndex<TypeDef, TypeRef, ModuleRef, MethodDef, TypeSpec>, kName, kBlob}},
    {"Constant", {kShort, kIndex<Field, Param, Property>, kBlob}},
    {"CustomAttribute", {kAttributed, kIndex<None, None, MethodDef, MemberRef, None>, kBlob}},
    {"FieldMarshal", {kIndex<Field, Param>, kBlob}},
    {"DeclSecurity", {kShort, kIndex<TypeDef, MethodDef, Assembly>, kBlob}},
    {"ClassLayout", {kShort, kLong, kIndex<TypeDef>}},
    {"FieldLayout", {kLong, kIndex<Field>}},
    {"StandAloneSig", {kBlob}},
    {"EventMap", {kIndex<TypeDef>, kList<Event>}},
    {"EventPtr"},
    {"Event", {kShort, kName, kType}},
    {"PropertyMap", {kIndex<TypeDef>, kList<Property>}},
    {"PropertyPtr"},
    {"Property", {kShort, kName, kBlob}},
    {"MethodSemantics", {kShort, kIndex<MethodDef>, kIndex<Event, Property>}},
    {"MethodImpl", {kIndex<TypeDef>, kMethod, kMethod}},
    {"ModuleRef", {kName}},
    {"TypeSpec", {kBlob}},
    {"ImplMap", {kShort, kIndex<Field, MethodDef>, kName, kIndex<ModuleRef>}},
    {"FieldRVA", {kLong, kIndex<Field>}},
    {"EncLog"},
    {"EncMap"},
    {"Assembly", {kLong, kShort, kShort, kShort, kShort, kLong, kBlob, kName, kName}},
    {"AssemblyProcessor", {kLong}},
    {"AssemblyOS", {kLong, kLong, kLong}},
    {"AssemblyRef", {kShort, kShort, kShort, kShort, kLong, kBlob, kName, kName, kBlob}},
    {"AssemblyRefProcessor", {kLong, kIndex<AssemblyRef>}},
    {"AssemblyRefOS", {kLong, kLong, kLong, kIndex<AssemblyRef>}},
    {"File", {kLong, kName, kBlob}},
    {"ExportedType", {kLong, kLong, kName, kName, kImplementation}},
    {"ManifestResource", {kLong, kLong, kName, kImplementation}},
    {"NestedClass", {kIndex<TypeDef>, kIndex<TypeDef>}},
    {"GenericParam", {kShort, kShort, kIndex<TypeDef, MethodDef>, kName}},
    {"MethodSpec", {kMethod, kBlob}},
    {"GenericParamConstraint", {kIndex<GenericParam>, kType}},
};

const Schema& SchemaOf(Table table) { return kSchemas[static_cast<size_t>(table)]; }

// Splits an index into tag and row. With the three targets of `kType`, 0x0E has the tag 2 and the
// row 0x0E >> 2 = 3, so it is row 3 of TypeSpec; the tag 3 has no target and gives `None`.
Token Follow(const Column& column, uint32_t index) {
  const uint32_t tag = index & ((1u << column.TagBits()) - 1);
  return {tag < column.targets.size() ? column.targets[tag] : None, index >> column.TagBits()};
}

uint8_t WidthOf(const Column& column, uint8_t wideHeaps, const Metadata& metadata) {
  auto width = [](bool isWide) -> uint8_t { return isWide ? 4 : 2; };
  // The tag takes its bits from the row. With 2 tag bits, a short index reaches row 0x3FFF, so
  // 0x4000 rows in a single one of the targets make the whole column 4 bytes wide. `None` counts
  // no rows, as `_tables` has an empty entry for it.
  auto isLarge = [&](Table target) { return metadata.Count(target) >= 0x10000u >> column.TagBits(); };
  switch (column.kind) {
    case Column::Kind::Absent: return 0;
    case Column::Kind::Short: return 2;
    case Column::Kind::Long: return 4;
    case Column::Kind::Name: return width(wideHeaps & 1);
    case Column::Kind::Guid: return width(wideHeaps & 2);
    case Column::Kind::Blob: return width(wideHeaps & 4);
    default: return width(std::ranges::any_of(column.targets, isLarge));
  }
}

}  // namespace

Metadata::Metadata(std::string_view bytes) {
  Cursor root(bytes, "The metadata");
  if (root.Take(4) != "BSJB") Fail("The metadata lacks its signature.");
  // The inner call steps over 8 bytes and reads the length of the version text; the outer one
  // steps over the text itself.
  root.Skip(root.Skip(8).Read<uint32_t>());
  std::string_view tables;
  const std::pair<std::string_view, std::string_view*> streams[] = {
      {"#~", &tables}, {"#Strings", &_names}, {"#Blob", &_blobs}, {"#US", &_userStrings}, {"#GUID", &_guids}};
  for (auto count = root.Skip(2).Read<uint16_t>(); count > 0; --count) {
    const auto [position, size] = root.Read<std::array<uint32_t, 2>>();
    const std::string_view name = root.Take(root.Rest().find('\0'));
    // Steps over the terminator and the padding, to where the next stream's entry begins.
    root.Skip(1).Align(4);
    for (auto [known, stream] : streams) {
      // Positions count from the start of the metadata, not from the entry. Streams of other names
      // are ignored.
      if (name == known) *stream = Cursor(bytes, "A stream of the metadata").Skip(position).Take(size);
    }
  }
  if (tables.empty()) Fail("The metadata has no tables.");
  ReadTables(tables);
  // Has to follow ReadTables, since checking an index needs the row counts of the tables that it
  // points into.
  for (size_t table = 0; table < kTables; ++table) {
    for (size_t column = 0; column < kMostColumns; ++column) CheckColumn(static_cast<Table>(table), column);
  }
}

void Metadata::ReadTables(std::string_view stream) {
  Cursor cursor(stream, "The stream of tables");
  const auto wideHeaps = cursor.Skip(6).Read<uint8_t>();
  const auto present = cursor.Skip(1).Read<uint64_t>();
  cursor.Skip(8);
  // One bit stands for each table, so a bit at `kTables` or above names a table without a schema,
  // whose rows couldn't be stepped over.
  if (present >> kTables) Fail("The metadata has a table of an unknown kind.");
  for (size_t table = 0; table < kTables; ++table) {
    if (present >> table & 1) _tables[table].count = cursor.Read<uint32_t>();
    // A token keeps the row in its low 24 bits; a greater one would spill into the number of the
    // table.
    if (_tables[table].count >> 24) Fail("The table {} has too many rows.", kSchemas[table].name);
  }
  // A second loop, because the width of an index depends on the row counts of other tables,
  // including later ones.
  for (size_t table = 0; table < kTables; ++table) {
    Rows& rows = _tables[table];
    for (size_t column = 0; column < kMostColumns; ++column)
      rows.offsets[column + 1] = rows.size += WidthOf(kSchemas[table].columns[column], wideHeaps, *this);
    // A table whose schema lists no columns is accepted as long as it is empty.
    if (rows.count && !rows.size) Fail("The table {} is not supported.", kSchemas[table].name);
    rows.first = cursor.Take(size_t{rows.count} * rows.size).data();
  }
}

void Metadata::CheckColumn(Table table, size_t column) const {
  const Column& schema = SchemaOf(table).columns[column];
  // Calls one and the same `isSound` for the rows in ascending order, which lets the check of
  // lists remember the row before.
  auto demand = [&](const char* fault, auto isSound) {
    for (uint32_t row = 1; row <= Count(table); ++row) {
      if (!isSound(Number({table, row}, column))) Fail("Row {} of the table {} {}.", row, SchemaOf(table).name, fault);
    }
  };
  auto within = [&](size_t size) {
    // Index 0 passes even when the heap is empty, because Name and Blob answer it without looking
    // there.
    demand("points outside a heap", [size](uint32_t index) { return index == 0 || index < size; });
  };
  switch (schema.kind) {
    case Column::Kind::Name: return within(_names.size());
    case Column::Kind::Blob: return within(_blobs.size());
    // These indices count entries of 16 bytes from 1: a heap of 32 bytes gives the bound 3, so 1
    // and 2 are allowed.
    case Column::Kind::Guid: return within(_guids.size() / 16 + 1);
    case Column::Kind::Index:
      return demand("points at a row that doesn't exist", [&](uint32_t index) {
        const Token target = Follow(schema, index);
        // Row 0 passes as a link to nothing, but its tag must still name a table.
        return target.table != None && target.row <= Count(target.table);
      });
    case Column::Kind::List:
      return demand("has a list out of order", [&, previous = 0u](uint32_t first) mutable {
        const uint32_t before = std::exchange(previous, first);
        // The first list begins at row 1, and no later one begins before its predecessor. One past
        // the last row is allowed for empty lists at the end: with 5 rows, the starts 1, 3, 3, 6
        // mean lists of 2, 0, 3 and 0 rows.
        return (before ? first >= before : first == 1) && first <= Count(schema.targets[0]) + 1;
      });
    default: return;
  }
}

std::string_view Metadata::Cell(Token row, size_t column) const {
  const Rows& rows = Of(row.table);
  // Rows count from 1. In a table with rows of 6 bytes, a column at offset 4 of row 3 lies at 2 *
  // 6 + 4 = 16.
  return {rows.first + size_t{row.row - 1} * rows.size + rows.offsets[column],
          static_cast<size_t>(rows.offsets[column + 1] - rows.offsets[column])};
}

uint32_t Metadata::Number(Token row, size_t column) const {
  const std::string_view cell = Cell(row, column);
  Cursor cursor(cell, "A cell");
  return cell.size() == 2 ? cursor.Read<uint16_t>() : cursor.Read<uint32_t>();
}

std::string_view Metadata::Name(Token row, size_t column) const {
  const uint32_t index = Number(row, column);
  if (index == 0) return "";
  const std::string_view rest = _names.substr(index, kLongestName);
  const size_t length = rest.find('\0');
  // A name that is longer than the limit ends here too.
  if (length == rest.npos) Fail("A name has no end.");
  return rest.substr(0, length);
}

std::string_view Metadata::Blob(Token row, size_t column) const {
  const uint32_t index = Number(row, column);
  if (index == 0) return "";
  Cursor cursor(_blobs.substr(index), "A blob");
  // The blob begins with its own length in packed form, which isn't part of the result.
  return cursor.Take(cursor.Packed());
}

Token Metadata::Link(Token row, size_t column) const {
  return Follow(SchemaOf(row.table).columns[column], Number(row, column));
}

Metadata::Range Metadata::List(Token row, size_t column) const {
  const Token first = Link(row, column);
  // A row holds just the start of its list; the next row's start ends it, or the end of the target
  // table for the last row. Starts of 1 and 3 give `first` 0 and `count` 2. CheckColumn has made
  // sure that the difference isn't negative.
  const uint32_t end = row.row < Count(row.table) ? Number({row.table, row.row + 1}, column) : Count(first.table) + 1;
  return {first.row - 1, end - first.row};
}

}  // namespace Engine::Cil
