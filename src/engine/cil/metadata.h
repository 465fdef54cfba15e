#pragma once

#include <array>
#include <cstdint>
#include <string_view>

namespace Engine::Cil {

// clang-format off
enum class Table : uint8_t {
  Module, TypeRef, TypeDef, FieldPtr, Field, MethodPtr, MethodDef, ParamPtr, Param, InterfaceImpl, MemberRef, Constant,
  CustomAttribute, FieldMarshal, DeclSecurity, ClassLayout, FieldLayout, StandAloneSig, EventMap, EventPtr, Event,
  PropertyMap, PropertyPtr, Property, MethodSemantics, MethodImpl, ModuleRef, TypeSpec, ImplMap, FieldRva, EncLog,
  EncMap, Assembly, AssemblyProcessor, AssemblyOs, AssemblyRef, AssemblyRefProcessor, AssemblyRefOs, File,
  ExportedType, ManifestResource, NestedClass, GenericParam, MethodSpec, GenericParamConstraint,
  None,
};
// clang-format on

/// A row of a table, counted from 1; 0 stands for none.
struct Token {
  Table table;
  uint32_t row;

  static Token Of(uint32_t bits) { return {static_cast<Table>(bits >> 24), bits & 0xFFFFFF}; }
  uint32_t Bits() const { return static_cast<uint32_t>(table) << 24 | row; }
};

/// The tables and heaps of an assembly. Once it is made, every index in every table is known to lie within what it
/// points into, and lists follow one another. Columns are counted from 0, in the standard's order.
class Metadata {
 public:
  explicit Metadata(std::string_view bytes);

  uint32_t Count(Table table) const { return Of(table).count; }

  /// These take a row that exists.
  uint32_t Number(Token row, size_t column) const;
  std::string_view Name(Token row, size_t column) const;
  std::string_view Blob(Token row, size_t column) const;
  Token Link(Token row, size_t column) const;  ///< What a plain or a coded index points at, which may be none.
  struct Range {
    uint32_t first, count;  ///< `first` is counted from 0.
  };
  Range List(Token row, size_t column) const;
  std::string_view Cell(Token row, size_t column) const;  ///< As it lies in the file.

  std::string_view UserStrings() const { return _userStrings; }

 private:
  static constexpr size_t kMostColumns = 9;
  struct Rows {
    const char* first = nullptr;
    uint32_t count = 0;
    uint8_t size = 0;
    std::array<uint8_t, kMostColumns + 1> offsets{};
  };

  const Rows& Of(Table table) const { return _tables[static_cast<size_t>(table)]; }
  void ReadTables(std::string_view stream);
  void CheckColumn(Table table, size_t column) const;

  std::string_view _names, _blobs, _userStrings, _guids;
  std::array<Rows, static_cast<size_t>(Table::None) + 1> _tables;
};

}  // namespace Engine::Cil
