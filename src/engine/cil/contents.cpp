/*
 * Builds linked definitions of types, members, attributes and resources from the metadata tables
 * of a .NET assembly. The constructor of `Contents` runs a `Reader` once, which first allocates an
 * array for each kind of definition, so that definitions can point to each other before they are
 * filled. The steps of `Run` then fill them table by table. What they learn about tokens goes into
 * `Tokens`, which the signature decoder shares and later steps look up, so the order of the steps
 * matters. Malformed input ends in `Fail`.
 */
#include "engine/cil/contents.h"

#include <algorithm>

#include "engine/cil/decoder.h"
#include "engine/cil/executable.h"
#include "engine/cil/signatures.h"

namespace Engine::Cil {
namespace {

// Bounds both the recursion of `FullName` and the number of `+` in a finished name.
constexpr int kDeepestNesting = 64;

/// The first defined type holds what belongs to none, which C# can't express.
constexpr Type kGlobal{Type::Form::Unsupported, "global member"};

namespace TypeFlags {
// Bits of the flags column in the type table.
constexpr uint32_t kExplicitLayout = 0x10, kInterface = 0x20, kAbstract = 0x80, kSealed = 0x100;
constexpr uint32_t kSerializable = 0x2000, kBeforeFieldInit = 0x100000;
}  // namespace TypeFlags

namespace MemberFlags {
// `kStatic` serves fields and methods alike, but the rest of this line is for fields and the next
// line for methods. The same bit differs between them: 0x20 is read-only for a field and final for
// a method, 0x40 is literal or virtual.
constexpr uint32_t kStatic = 0x10, kReadOnly = 0x20, kLiteral = 0x40, kNotSerialized = 0x80;
constexpr uint32_t kFinal = 0x20, kVirtual = 0x40, kNewSlot = 0x100, kAbstract = 0x400, kSpecialName = 0x800;
}  // namespace MemberFlags

// The low three bits are a number, not separate flags, and the mask keeps the index within the
// eight entries. A nested type has values of its own: 1 is a public type at the top level, 2 a
// public nested one, and both give `Public`.
Access AccessOfType(uint32_t flags) {
  using enum Access;
  return std::array{
      Internal, Public, Public, Private, Protected, Internal, ProtectedAndInternal, ProtectedOrInternal}[flags & 7];
}

// Members number their access differently from types: 6 is `Public` here, but
// `ProtectedAndInternal` there. 0, which means that only the compiler may refer to the member, and
// the undefined 7 become `Private`.
Access AccessOfMember(uint32_t flags) {
  using enum Access;
  return std::array{
      Private, Private, ProtectedAndInternal, Internal, Protected, ProtectedOrInternal, Public, Private}[flags & 7];
}

Constant ConstantOf(Element code, std::string_view bytes) {
  // Metadata stores a null reference as the code of a class with four zero bytes. It becomes an
  // empty constant, and a class with other bytes fails below.
  if (code == Element::Class && bytes == std::string_view("\0\0\0\0", 4)) return {};
  // Indexed by the element code, up to `Double`; `isNumber` is tested first, so that no other code
  // reaches the array. An `Int32` has code 8 and needs 4 bytes. A string may have any even length,
  // as its units take two bytes.
  constexpr uint8_t kSizes[] = {0, 0, 1, 2, 1, 1, 2, 2, 4, 4, 8, 8, 4, 8};
  const bool isNumber = code >= Element::Boolean && code <= Element::Double;
  if (isNumber ? bytes.size() != kSizes[static_cast<size_t>(code)] : code != Element::String || bytes.size() % 2)
    Fail("A constant doesn't fit its type.");
  return {TypeOfCode(code), bytes};
}

/// Turns tables into definitions, in an order in which each step finds what it refers to.
class Reader {
 public:
  Reader(Contents& contents, std::string_view file, Storage& storage, const Image::Filter& isElsewhere)
      : _contents(contents),
        _isElsewhere(isElsewhere),
        _tokens(contents.tokens),
        _storage(storage),
        _executable(file),
        _metadata(_executable.metadata),
        _signatures(_tokens, storage) {}

  // Types are named before signatures are decoded, since those refer to types. Composed types and
  // locals precede `ReadTypes`, which needs them for base classes and method bodies. References to
  // members follow the definitions, and instances of generic methods follow both. Accessors need
  // the owners that `ReadTypes` and `ReadPropertiesAndEvents` set, and `CheckMembers` needs the
  // type parameters and constants.
  void Run() {
    // Later steps use row 1 of the assembly table and the first defined type without asking again
    // whether they exist.
    if (!_metadata.Count(Table::Assembly) || _types.empty()) Fail("The file is a module, but no assembly.");
    _contents.name = Name({Table::Assembly, 1}, 7);
    for (int i = 0; i < 4; ++i) _contents.version[i] = _metadata.Number({Table::Assembly, 1}, 1 + i);
    NameDefinedTypes();
    NameReferencedTypes();
    ReadLoneSignatures();
    ReadTypes();
    ReadMemberReferences();
    ReadMethodInstances();
    ReadTypeParameters();
    ReadInterfaces();
    ReadOverrides();
    ReadPropertiesAndEvents();
    ReadAccessors();
    ReadConstants();
    ReadLayouts();
    ReadAttributes();
    ReadStrings();
    CheckMembers();
    ReadEntryPoint();
    ReadResources();
  }

 private:
  template <class T>
  std::span<T> OneForEach(Table table) {
    // Rows count from 1 and the array from 0, so row 5 belongs to item 4. The other methods keep
    // to this.
    return _storage.NewArray<T>(_metadata.Count(table));
  }

  template <class Each>
  void ForEachRow(Table table, const Each& each) {
    for (uint32_t row = 1; row <= _metadata.Count(table); ++row) each(Token{table, row});
  }

  /// For a table that is sorted by an owner: `read` makes an item of each row, `give` gets each owner with its items.
  template <class Read, class Give>
  void Distribute(Table table, size_t ownerColumn, const Read& read, const Give& give) {
    const std::span items = OneForEach<decltype(read(Token()))>(table);
    uint32_t first = 0;
    ForEachRow(table, [&](Token row) {
      items[row.row - 1] = read(row);
      // The items of an owner are given at its last row, which is found by looking one row ahead.
      // With the owners 3, 3, 5, row 1 returns early, row 2 gives items 0 and 1 to owner 3, and
      // row 3, having no successor, gives item 2 to owner 5.
      if (row.row < items.size()) {
        const uint32_t owner = _metadata.Number(row, ownerColumn);
        const uint32_t next = _metadata.Number({table, row.row + 1}, ownerColumn);
        // If an owner came up again later, its second group would replace the first.
        if (next < owner) Fail("A table isn't sorted.");
        if (next == owner) return;
      }
      give(_metadata.Link(row, ownerColumn), items.subspan(first, row.row - first));
      first = row.row;
    });
  }

  /// Calls `each(item, its row)` for the items of a list, and gives them.
  template <class T, class Each>
  std::span<T> ReadList(Token row, size_t column, std::span<T> all, const Each& each) {
    // `first` counts from 0, as `all` does; the token gets the row, which is one more.
    const auto [first, count] = _metadata.List(row, column);
    const Table table = _metadata.Link(row, column).table;
    for (uint32_t i = first; i < first + count; ++i) each(all[i], Token{table, i + 1});
    return all.subspan(first, count);
  }

  std::string_view Name(Token row, size_t column) {
    const std::string_view name = _metadata.Name(row, column);
    // The length is counted at each reading, even if many rows share one string of the file.
    _storage.Spend(name.size());
    return name;
  }
  const Type* TypeAt(Token row, size_t column) const { return &_tokens.TypeOf(_metadata.Link(row, column)); }
  TypeDef& Defined(Token type) const { return RowOf(_types, type, "type"); }
  FieldDef& FieldAt(Token row, size_t column) const { return RowOf(_fields, _metadata.Link(row, column), "field"); }

  /// `outerOf` gives the type that a type is nested in, or none. Both tables have name and namespace in these columns.
  template <class OuterOf>
  std::string_view FullName(std::span<Type> types, Token row, const OuterOf& outerOf, int depth = 0) {
    // A reference into the array, so the finished name is kept there, and a type that was named as
    // the outer one of another isn't named twice. An empty name means that it isn't known yet.
    std::string_view& name = types[row.row - 1].name;
    if (!name.empty()) return name;
    // A name is only set after that of the outer type, so types nested in each other would recurse
    // forever without this limit.
    if (depth > kDeepestNesting) Fail("Types are nested too deeply, or in themselves.");
    const std::string_view own = _storage.Join(Name(row, 2), '.', Name(row, 1));
    if (own.empty()) Fail("A type has no name.");
    const Token outer = outerOf(row);
    // If the type's own part is `C` and the outer type is `A.B`, the name is `A.B+C`.
    name = outer.row ? _storage.Join(FullName(types, outer, outerOf, depth + 1), '+', own) : own;
    // The depth alone doesn't limit the nesting: when outer types come first in the table, their
    // names are ready and the recursion stops after one step. Without this count, a long chain
    // would get ever longer names.
    if (std::ranges::count(name, '+') > kDeepestNesting) Fail("Types are nested too deeply, or in themselves.");
    return name;
  }

  void NameDefinedTypes() {
    ForEachRow(Table::NestedClass, [&](Token row) {
      const Token outer = _metadata.Link(row, 1);
      // The first row stands for the module and gets the name of `kGlobal`, which must not become
      // part of another type's name.
      if (outer.row == 1) Fail("A type is nested in the module.");
      Defined(_metadata.Link(row, 0)).owner = &Defined(outer);
    });
    auto outerOf = [&](Token row) {
      // Owners point into `_types`, so the distance from its start gives the row. Row 0 means that
      // there is no outer type.
      const TypeDef* outer = Defined(row).owner;
      return Token{Table::TypeDef, outer ? static_cast<uint32_t>(outer - _types.data() + 1) : 0};
    };
    _tokens.definedTypes = OneForEach<Type>(Table::TypeDef);
    _tokens.definedTypes[0] = kGlobal;
    _contents.types = _types.subspan(1);
    _contents.typesByName.reserve(_types.size());
    ForEachRow(Table::TypeDef, [&](Token row) {
      if (row.row == 1) return;
      TypeDef& type = Defined(row);
      type.fullName = FullName(_tokens.definedTypes, row, outerOf);
      // A type that the filter places elsewhere still gets its `TypeDef` and its entry by name,
      // but references to it have no definition. `ReadMembers` treats references to its fields and
      // methods the same way.
      if (!_isElsewhere || !_isElsewhere(type.fullName)) _tokens.definedTypes[row.row - 1].definition = &type;
      if (!_contents.typesByName.emplace(type.fullName, &type).second) Fail("{} is defined twice.", type.fullName);
    });
  }

  void NameReferencedTypes() {
    auto outerOf = [&](Token row) {
      const Token scope = _metadata.Link(row, 0);
      // A scope that is itself a type reference is the outer type. Any other scope, such as an
      // assembly, ends the name, and isn't recorded here.
      return scope.table == Table::TypeRef ? scope : Token();
    };
    _tokens.referencedTypes = OneForEach<Type>(Table::TypeRef);
    ForEachRow(Table::TypeRef, [&](Token row) { FullName(_tokens.referencedTypes, row, outerOf); });
  }

  void ReadLoneSignatures() {
    _tokens.composedTypes = OneForEach<const Type*>(Table::TypeSpec);
    ForEachRow(Table::TypeSpec,
               [&](Token row) { _tokens.composedTypes[row.row - 1] = _signatures.OfType(_metadata.Blob(row, 0)); });
    _tokens.locals = OneForEach<std::span<const Type* const>>(Table::StandAloneSig);
    ForEachRow(Table::StandAloneSig, [&](Token row) {
      const std::string_view blob = _metadata.Blob(row, 0);
      // The table also holds signatures for indirect calls. Their rows keep an empty list of
      // locals.
      if (Signatures::IsOfLocals(blob)) _tokens.locals[row.row - 1] = _signatures.OfLocals(blob);
    });
  }

  void ReadTypes() {
    _tokens.definedFields = OneForEach<FieldRef>(Table::Field);
    _tokens.definedMethods = OneForEach<MethodRef>(Table::MethodDef);
    ForEachRow(Table::TypeDef, [&](Token row) {
      TypeDef& type = Defined(row);
      const uint32_t flags = _metadata.Number(row, 0);
      type.name = Name(row, 1);
      type.access = AccessOfType(flags);
      type.isInterface = flags & TypeFlags::kInterface;
      type.isAbstract = flags & TypeFlags::kAbstract || type.isInterface;
      type.isSealed = flags & TypeFlags::kSealed;
      type.isSerializable = flags & TypeFlags::kSerializable;
      // CIL has no flag for a static class; C# compilers mark it as abstract and sealed.
      type.isStatic = type.isAbstract && type.isSealed;
      type.isBeforeFieldInit = flags & TypeFlags::kBeforeFieldInit;
      if (_metadata.Link(row, 3).row) type.base = TypeAt(row, 3);
      // Interfaces, the module's row and `System.Object` must have no base, and every other type
      // must have one.
      const bool needsBase = !type.isInterface && row.row != 1 && type.fullName != "System.Object";
      if (needsBase != (type.base != nullptr))
        Fail("{} {} a base class.", type.name, needsBase ? "lacks" : "can't have");
      ReadMembers(type, row);
    });
  }

  void ReadMembers(TypeDef& type, Token row) {
    const Type* owner = &_tokens.TypeOf(row);
    type.fields = ReadList(row, 4, _fields, [&](FieldDef& field, Token own) {
      field.owner = &type;
      ReadField(field, own);
      // The definition describes the field, and this reference is what a token leads to. It has
      // the same row, and `definition` links it to the former unless the type lies elsewhere.
      _tokens.definedFields[own.row - 1] = {owner, field.name, field.type, owner->definition ? &field : nullptr};
    });
    type.methods = ReadList(row, 5, _methods, [&](MethodDef& method, Token own) {
      method.owner = &type;
      ReadMethod(method, own);
      _tokens.definedMethods[own.row - 1] = {
          owner, method.name, method.signature, owner->definition ? &method : nullptr};
    });
  }

  void ReadField(FieldDef& field, Token row) {
    const uint32_t flags = _metadata.Number(row, 0);
    field.name = Name(row, 1);
    field.type = _signatures.OfField(_metadata.Blob(row, 2));
    field.access = AccessOfMember(flags);
    field.isStatic = flags & MemberFlags::kStatic;
    field.isReadOnly = flags & MemberFlags::kReadOnly;
    field.isNotSerialized = flags & MemberFlags::kNotSerialized;
  }

  void ReadMethod(MethodDef& method, Token row) {
    // `kNotIntermediate` covers the bits for native, runtime-provided and unmanaged code. With one
    // of them set, the address isn't read as that of a CIL body.
    constexpr uint32_t kNotIntermediate = 0x7, kNoInlining = 0x8, kSynchronized = 0x20, kAggressiveInlining = 0x100;
    const uint32_t address = _metadata.Number(row, 0), how = _metadata.Number(row, 1), flags = _metadata.Number(row, 2);
    method.name = Name(row, 3);
    method.signature = _signatures.OfMethod(_metadata.Blob(row, 4));
    method.access = AccessOfMember(flags);
    method.isStatic = flags & MemberFlags::kStatic;
    method.isVirtual = flags & MemberFlags::kVirtual;
    method.isNewSlot = flags & MemberFlags::kNewSlot;
    method.isAbstract = flags & MemberFlags::kAbstract;
    method.isFinal = flags & MemberFlags::kFinal;
    method.isSpecialName = flags & MemberFlags::kSpecialName;
    if (how & kAggressiveInlining) method.inlining = MethodDef::Inlining::Always;
    // Comes second, so that a method with both bits is never inlined.
    if (how & kNoInlining) method.inlining = MethodDef::Inlining::Never;
    method.isSynchronized = how & kSynchronized;
    if (address && !(how & kNotIntermediate)) {
      const RawBody body(_executable.At(address));
      // Whoever decodes all methods pays for shared code each time.
      _storage.Spend(4 * body.whole.size() + _tokens.LocalsOf(body.locals).size());
      method.code = body.whole;
    }
    // Whatever has no CIL body and isn't abstract counts as extern. That includes methods that the
    // runtime provides, such as `Invoke` of a delegate.
    method.isExtern = !method.isAbstract && method.code.empty();
    ReadParameters(method, row);
  }

  void ReadParameters(MethodDef& method, Token row) {
    constexpr uint32_t kIn = 0x1, kOut = 0x2, kOptional = 0x10;
    // The signature decides how many parameters there are, because rows for them are optional. A
    // parameter without a row keeps its default values and has no name.
    const std::span parameters = _storage.NewArray<ParameterDef>(method.signature.parameters.size());
    method.parameters = parameters;
    ReadList(row, 5, _parameters, [&](ParameterDef*& parameter, Token own) {
      const uint32_t flags = _metadata.Number(own, 0), place = _metadata.Number(own, 1);
      if (place > parameters.size()) Fail("{} has no parameter {}.", method.name, place);
      // Place 0 is the return value, and place 2 is `parameters[1]`. The pointer is also stored in
      // `_parameters`, through which constants and attributes find the parameter by its row. It
      // stays null for a row that no method lists, so those steps test it.
      parameter = place > 0 ? &parameters[place - 1] : &_storage.NewArray<ParameterDef>(1)[0];
      *parameter = {Name(own, 2), (flags & kIn) != 0, (flags & kOut) != 0, (flags & kOptional) != 0};
      if (place == 0) method.result = parameter;
    });
  }

  void ReadMemberReferences() {
    _tokens.members = OneForEach<Tokens::Member>(Table::MemberRef);
    ForEachRow(Table::MemberRef, [&](Token row) {
      const Token parent = _metadata.Link(row, 0);
      // A parent that is a method definition occurs for calls with variable arguments; the owner
      // is then that method's type. Members of another module count as global.
      const Type* owner = parent.table == Table::ModuleRef   ? &kGlobal
                          : parent.table == Table::MethodDef ? _tokens.MethodOf(parent).owner
                                                             : &_tokens.TypeOf(parent);
      const std::string_view name = Name(row, 1), blob = _metadata.Blob(row, 2);
      Tokens::Member& member = _tokens.members[row.row - 1];
      // Fields and methods share this table, and only the signature tells them apart. So one of
      // the two pointers is set for each row.
      if (Signatures::IsOfField(blob)) member.field = _storage.New(FieldRef{owner, name, _signatures.OfField(blob)});
      else member.method = _storage.New(MethodRef{owner, name, _signatures.OfMethod(blob)});
    });
  }

  void ReadMethodInstances() {
    _tokens.methodInstances = OneForEach<MethodRef>(Table::MethodSpec);
    ForEachRow(Table::MethodSpec, [&](Token row) {
      // This is a copy, so that the type arguments set next don't change the reference to the
      // generic method itself.
      MethodRef& method = _tokens.methodInstances[row.row - 1] = _tokens.MethodOf(_metadata.Link(row, 0));
      method.arguments = _signatures.OfArguments(_metadata.Blob(row, 1));
      if (method.arguments.size() != method.signature.typeParameters)
        Fail("{} doesn't take {} type arguments.", method.name, method.arguments.size());
    });
  }

  void ReadTypeParameters() {
    auto read = [&](Token row) {
      const uint32_t place = _metadata.Number(row, 0), traits = _metadata.Number(row, 1), variance = traits & 3;
      const Token before{row.table, row.row - 1};
      const bool isFirst = !before.row || _metadata.Number(before, 2) != _metadata.Number(row, 2);
      // The places of one owner must run 0, 1, 2 without gaps: 0, 1 passes, 0, 2 fails. So the
      // index in the span is also the place. The two lowest bits hold the variance, for which 3
      // isn't defined.
      if (place != (isFirst ? 0 : _metadata.Number(before, 0) + 1) || variance == 3)
        Fail("A type parameter is malformed.");
      return TypeParameter{Name(row, 3), static_cast<TypeParameter::Variance>(variance), (traits & 8) != 0,
                           static_cast<uint8_t>(traits)};
    };
    Distribute(Table::GenericParam, 2, read, [&](Token owner, std::span<const TypeParameter> parameters) {
      if (owner.table == Table::TypeDef) Defined(owner).typeParameters = parameters;
      else RowOf(_methods, owner, "method").typeParameters = parameters;
    });
  }

  void ReadInterfaces() {
    Distribute(
        Table::InterfaceImpl, 0, [&](Token row) { return TypeAt(row, 1); },
        [&](Token owner, std::span<const Type* const> interfaces) { Defined(owner).interfaces = interfaces; });
  }

  void ReadOverrides() {
    auto read = [&](Token row) {
      const Token link = _metadata.Link(row, 1);
      const MethodDef* body = link.table == Table::MethodDef ? &RowOf(_methods, link, "method") : nullptr;
      // The body must be defined in the very type that the row names. A body given as a member
      // reference is refused too.
      if (!body || body->owner != &Defined(_metadata.Link(row, 0)))
        Fail("An explicit implementation is no method of its type.");
      return Override{&_tokens.MethodOf(_metadata.Link(row, 2)), body};
    };
    Distribute(Table::MethodImpl, 0, read,
               [&](Token owner, std::span<const Override> overrides) { Defined(owner).overrides = overrides; });
  }

  template <class T, class TypeOf>
  void ReadMap(Table map, std::span<T> all, std::span<const T> TypeDef::* list, const TypeOf& typeOf) {
    // Properties and events have the same layout up to the third column, where a property has a
    // signature and an event a type. `typeOf` bridges that difference. The owner set here is what
    // `ReadAccessors` compares with.
    ForEachRow(map, [&](Token row) {
      TypeDef& owner = Defined(_metadata.Link(row, 0));
      owner.*list = ReadList(row, 1, all, [&](T& member, Token own) {
        member.owner = &owner;
        member.name = Name(own, 1);
        member.type = typeOf(own);
      });
    });
  }

  void ReadPropertiesAndEvents() {
    ReadMap(Table::PropertyMap, _properties, &TypeDef::properties,
            [&](Token row) { return _signatures.OfProperty(_metadata.Blob(row, 2)); });
    ReadMap(Table::EventMap, _events, &TypeDef::events, [&](Token row) { return TypeAt(row, 2); });
  }

  void ReadAccessors() {
    // Other roles, such as the one that raises an event, are ignored below.
    constexpr uint32_t kSetter = 1, kGetter = 2, kAdd = 8, kRemove = 0x10;
    ForEachRow(Table::MethodSemantics, [&](Token row) {
      const uint32_t role = _metadata.Number(row, 0);
      const MethodDef& method = RowOf(_methods, _metadata.Link(row, 1), "method");
      auto assign = [&](Member& member, const MethodDef*& accessor) {
        if (method.owner != member.owner) Fail("{} is an accessor in another type.", method.name);
        accessor = &method;
        member.isStatic = method.isStatic;
        // Properties and events have no access of their own in the metadata, so they take the
        // greatest of their accessors': with a public getter and a private setter, the property is
        // public. `std::max` makes this depend on the order of the enumerators in `Access`.
        member.access = std::max(member.access, method.access);
      };
      if (const Token owner = _metadata.Link(row, 2); owner.table == Table::Property) {
        PropertyDef& property = RowOf(_properties, owner, "property");
        if (role == kGetter || role == kSetter) assign(property, role == kGetter ? property.getter : property.setter);
      } else {
        EventDef& event = RowOf(_events, owner, "event");
        if (role == kAdd || role == kRemove) assign(event, role == kAdd ? event.add : event.remove);
      }
    });
  }

  bool IsLiteral(Token field) const { return _metadata.Number(field, 0) & MemberFlags::kLiteral; }

  void ReadConstants() {
    ForEachRow(Table::Constant, [&](Token row) {
      const Constant constant = ConstantOf(static_cast<Element>(_metadata.Number(row, 0)), _metadata.Blob(row, 2));
      const Token owner = _metadata.Link(row, 1);
      if (owner.table == Table::Field) {
        FieldDef& field = FieldAt(row, 1);
        // A value for a field that isn't a literal is dropped, but `ConstantOf` has checked it by
        // then. Constants of properties are passed over.
        if (IsLiteral(owner)) field.constant = constant;
      } else if (owner.table == Table::Param) {
        if (ParameterDef* parameter = RowOf(_parameters, owner, "parameter")) parameter->defaultValue = constant;
      }
    });
  }

  void ReadLayouts() {
    ForEachRow(Table::ClassLayout, [&](Token row) { Defined(_metadata.Link(row, 2)).size = _metadata.Number(row, 1); });
    ForEachRow(Table::FieldRva, [&](Token row) { FieldAt(row, 1).data = _executable.At(_metadata.Number(row, 0)); });
    ForEachRow(Table::FieldLayout, [&](Token row) {
      FieldDef& field = FieldAt(row, 1);
      const Token owner{Table::TypeDef, static_cast<uint32_t>(field.owner - _types.data() + 1)};
      // An offset only counts in a type with explicit layout. That flag is read from the table
      // again, at the row that follows from the owner's place in `_types`.
      if (_metadata.Number(owner, 0) & TypeFlags::kExplicitLayout) field.offset = _metadata.Number(row, 0);
    });
  }

  void ReadAttributes() {
    // The arguments stay an undecoded blob; only the constructor is looked up.
    auto read = [&](Token row) { return Attribute{&_tokens.MethodOf(_metadata.Link(row, 1)), _metadata.Blob(row, 2)}; };
    Distribute(Table::CustomAttribute, 0, read, [&](Token owner, std::span<const Attribute> attributes) {
      switch (owner.table) {
        case Table::TypeDef: Defined(owner).attributes = attributes; break;
        case Table::Field: RowOf(_fields, owner, "field").attributes = attributes; break;
        case Table::MethodDef: RowOf(_methods, owner, "method").attributes = attributes; break;
        case Table::Property: RowOf(_properties, owner, "property").attributes = attributes; break;
        case Table::Event: RowOf(_events, owner, "event").attributes = attributes; break;
        case Table::Param:
          if (ParameterDef* parameter = RowOf(_parameters, owner, "parameter")) parameter->attributes = attributes;
          break;
        case Table::Assembly: _contents.attributes = attributes; break;
        // Attributes of other things, such as the module, are dropped.
        default: break;
      }
    });
  }

  /// They are copied because the file doesn't align them.
  void ReadStrings() {
    for (Cursor heap(_metadata.UserStrings(), "A string"); !heap.IsAtEnd();) {
      // Taken before the length is read, because the token of a string in the code holds the
      // offset at which its entry begins. Entries are added in ascending order of this position.
      const auto position = static_cast<uint32_t>(heap.Position());
      const std::string_view bytes = heap.Take(heap.Packed());
      // Skips entries without bytes, such as the one that begins the heap. An empty string literal
      // isn't among them, as it still has its final byte.
      if (bytes.empty()) continue;
      // An entry ends with one extra byte after its UTF-16 units. "Hi" takes 5 bytes: the array
      // gets 5 / 2 + 1 = 3 units, which hold them all, and the text is the first 5 / 2 = 2.
      const std::span units = _storage.NewArray<char16_t>(bytes.size() / 2 + 1);
      std::memcpy(units.data(), bytes.data(), bytes.size());
      _tokens.strings.push_back({position, {units.data(), bytes.size() / 2}});
    }
  }

  void CheckMembers() {
    auto demand = [](bool isSound, const Member& member, const char* fault) {
      if (!isSound) Fail("{}.{} {}.", member.owner->fullName, member.name, fault);
    };
    ForEachRow(Table::Field, [&](Token row) {
      const FieldDef& field = _fields[row.row - 1];
      demand(!IsLiteral(row) || (field.isStatic && field.constant), field, "is a literal without a static value");
    });
    for (const MethodDef& method : _methods) {
      // Whether a method has `this` is said twice, by its flags and by its signature, and both
      // must agree.
      demand(
          method.isStatic != method.signature.hasThis, method, "is static, but not by its signature, or the reverse");
      demand(method.typeParameters.size() == method.signature.typeParameters, method,
             "has other type parameters than its signature");
      demand(!(method.isVirtual && method.isStatic), method, "is virtual and static");
      demand(!method.isAbstract || (method.isVirtual && method.code.empty()), method, "can't be abstract");
      // Concerns instance constructors only; a static one is named `.cctor`.
      demand(method.name != ".ctor" || !(method.isStatic || method.isVirtual), method, "can't be a constructor");
    }
  }

  void ReadEntryPoint() {
    // A library has no entry point, which is no error.
    if (!_executable.entryPoint) return;
    const Token token = Token::Of(_executable.entryPoint);
    if (token.table == Table::MethodDef) _contents.entryPoint = _tokens.MethodOf(token).definition;
    // Also reached when the token names another file, or a method whose type the filter places
    // elsewhere, since its reference has no definition.
    if (!_contents.entryPoint) FailAs(token, "entry point");
  }

  /// Those that lie in other files have no bytes.
  void ReadResources() {
    const std::span resources = OneForEach<Resource>(Table::ManifestResource);
    _contents.resources = resources;
    ForEachRow(Table::ManifestResource, [&](Token row) {
      Resource& resource = resources[row.row - 1];
      resource.name = Name(row, 2);
      if (_metadata.Link(row, 3).row) return;
      Cursor content = Cursor(_executable.resources, "The resources").Skip(_metadata.Number(row, 0));
      // A resource begins with its length in four bytes. At offset 0 with length 12, its content
      // is bytes 4 to 15.
      resource.bytes = content.Take(content.Read<uint32_t>());
    });
  }

  Contents& _contents;
  const Image::Filter& _isElsewhere;
  Tokens& _tokens;
  Storage& _storage;
  const Executable _executable;
  const Metadata _metadata;
  Signatures _signatures;

  // These initialisers already use `_metadata` and `_storage`, so they must be declared after
  // them, as `_metadata` must be after `_executable`. The arrays must not move later, since
  // definitions point into them and rows are computed from such pointers.
  const std::span<TypeDef> _types = OneForEach<TypeDef>(Table::TypeDef);
  const std::span<FieldDef> _fields = OneForEach<FieldDef>(Table::Field);
  const std::span<MethodDef> _methods = OneForEach<MethodDef>(Table::MethodDef);
  const std::span<PropertyDef> _properties = OneForEach<PropertyDef>(Table::Property);
  const std::span<EventDef> _events = OneForEach<EventDef>(Table::Event);
  const std::span<ParameterDef*> _parameters = OneForEach<ParameterDef*>(Table::Param);
};

}  // namespace

Contents::Contents(std::string_view file, Storage& storage, const Image::Filter& isElsewhere)
    : typesByName(storage.Resource()) {
  // The reader is gone after this call, but the definitions and the map by name use memory of
  // `storage`, which must therefore outlive this object.
  Reader(*this, file, storage, isElsewhere).Run();
}

}  // namespace Engine::Cil
