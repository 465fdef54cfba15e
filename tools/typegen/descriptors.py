"""Writes the C++ source of a library's type table."""

import json
import re

THUNK = "[](const MethodInfo&, void* self, void* const* in, void* out) {{ {0}; }}"
KINDS = {"class": "Class", "struct": "Struct", "interface": "Interface", "enum": "Enum"}
GENERIC_RESULTS = {"T": "T", "global::System.Collections.Generic.List<T>": "List", "T[]": "Array",
                   "global::System.Collections.Generic.Dictionary<string, T>": "Dictionary"}


def source(assembly, library, companions="", part=0, parts=1):
    """One of several files of about the same size. The first one holds the list of all types."""
    home = "TypesOf_" + re.sub(r"\W", "_", assembly)
    lines = ["// Written by tools/typegen.", '#include "engine/core/described.h"', ""]
    lines += [f'#include "{header}"' for header in library.headers]
    lines += ["", '#pragma clang diagnostic ignored "-Wunused-parameter"',
              '#pragma clang diagnostic ignored "-Wdeprecated-declarations"', "",
              "using namespace Engine::Describing;", ""]
    if companions:
        lines += [f'extern "C" const char {companions}Begin[], {companions}End[];']
    lines += [f"namespace {type_.functions.removeprefix('::')} {{ struct Functions {{}}; }}"
              for type_ in library.types if type_.functions]
    lines += [f"template <> const Engine::TypeInfo Engine::Described<{type_.cpp}>::info;" for type_ in library.types]
    lines += ["", f"namespace {home} {{", "struct Here;",
              '[[gnu::visibility("hidden")]] extern const Engine::Assembly assembly;', "}", f"using namespace {home};"]
    for type_ in library.types[part * len(library.types) // parts:(part + 1) * len(library.types) // parts]:
        lines += describe(type_)
    if part > 0:
        return "\n".join(lines + [""])
    entries = [f"      &Described<{type_.cpp}>::info," for type_ in library.types]
    containers = [f"      Entry<{name}>()," for name in library.containers]
    lines += ["", "template <>", "struct Engine::Members<Here> {"]
    lines += table("const TypeInfo* const", "types", entries) + table("const TypeInfo* const", "containers", containers)
    lines += ["};", "", f"constinit const Engine::Assembly {home}::assembly{{", f"    .name = {quote(assembly)},",
              f"    .fullName = {quote(assembly + ', Version=1.0.0.0, Culture=neutral, PublicKeyToken=null')},",
              "    .types = Engine::Members<Here>::types,", "    .containers = Engine::Members<Here>::containers,",
              "    .companions = " + (f"[] {{ return std::string_view({companions}Begin, {companions}End); }}"
                                      if companions else "nullptr") + "};",
              "static const Engine::Types::Registration registration(assembly);", ""]
    return "\n".join(lines)


def table(item, name, entries):
    if not entries:
        return [f"  static constexpr std::span<{item}> {name}{{}};"]
    return [f"  static constexpr {item} {name}[] = {{", *entries, "  };"]


def describe(type_):
    body = Body(type_)
    lines = ["", "template <>", f"struct Engine::Members<{type_.cpp}> {{", f"  using Self = {type_.cpp};",
             "  static constexpr const TypeInfo* type = &Described<Self>::info;"]
    info = [f".fullName = {quote(type_.name)}", f".kind = TypeKind::{KINDS[type_.kind]}"]
    if type_.kind == "enum":
        members = [f"      {{{quote(name)}, {number(value)}}}," for name, value, _ in type_.members]
        lines += table("EnumMember", "members", members)
        info += [".value = &StorageFor<Self>::value", ".members = members", f".underlying = Entry<{type_.underlying.cpp}>()"]
    else:
        info += [".isAbstract = std::is_abstract_v<Self>", ".isPolymorphic = std::is_polymorphic_v<Self>",
                 ".value = ValueOf<Self>()", ".pointer = PointerTo<Self>()"]
        bases = [f"      {{&Described<{cpp}>::info, &Upcast<Self, {cpp}>}}," for cpp, _, _ in type_.bases]
        tables = {"bases": ("BaseInfo", bases), "fields": ("FieldInfo", [body.field(f) for f in type_.fields]),
                  "properties": ("PropertyInfo", [body.property(p) for p in type_.properties]),
                  "methods": ("MethodInfo", [body.method(m) for m in type_.methods]
                              + [accessor for event in type_.events for accessor in body.event(event)])}
        constructors = [body.constructor(c) for c in type_.constructors or []]
        if type_.constructors is None:
            constructors = [f"      DefaultConstructor<Self>(type, {body.made}),"]
        tables["constructors"] = ("MethodInfo", constructors)
        lines += body.lines
        for name, (item, entries) in tables.items():
            if entries:
                lines += table(item, name, entries)
                info.append(f".{name} = {name}")
        if type_.kind == "struct":
            info.append(".equals = Equality<Self>()")
        is_stand_in = "Engine::IStandIn" in (type_.cpp, *(cpp for cpp, _, _ in type_.bases))  # what implements others
        if type_.kind == "interface" and not is_stand_in:
            lines += implementation(type_)
            info.append(".implement = Implement<Implementation>()")
    if type_.marks:
        lines.append(f"  static constexpr Mark marks[] = {{{marks(type_.marks)}}};")
        info.append(".marks = marks")
    if type_.outer and type_.access == "private":
        info.append(".isPrivate = true")
    info += [".native = &typeid(Self)", ".assembly = &assembly"]
    order = ["fullName", "kind", "isAbstract", "isPolymorphic", "isPrivate", "value", "pointer", "bases", "fields",
             "properties", "methods", "constructors", "members", "underlying", "marks", "native", "assembly", "equals",
             "implement"]
    info.sort(key=lambda entry: order.index(entry[1:].split(" ")[0]))
    lines += ["  static constexpr TypeInfo Describe() {", "    return {" + ",\n            ".join(info) + "};", "  }", "};",
              f"template <> constinit const Engine::TypeInfo Engine::Described<{type_.cpp}>::info = "
              "Engine::Members<Type>::Describe();"]
    return lines


def implementation(type_):
    """A class that hands on all calls. It stays abstract where the table lacks a member."""
    yield "  struct Implementation : Forwarder, Self {"
    yield "    using Forwarder::Forwarder;"
    for number, override in enumerate(type_.overrides.values()):
        if not override.can_throw:
            continue
        parameters = ", ".join(f"{spelled} a{i}" for i, spelled in enumerate(override.parameters))
        values = ", ".join(f"Pass<{use.cpp}>(a{i})" for i, use in enumerate(override.takes))
        yield f"    {override.result} {override.name}({parameters}){' const' * override.is_const} override {{"
        yield f"      std::array<Engine::Value, {len(override.takes)}> values{{{values}}};"
        yield f"      const Engine::Value given = Forwarder::Call({override.entry}, values);"
        for i, use in enumerate(override.takes):
            if use.by_reference:
                yield f"      a{i} = values[{i}].As<{use.cpp}>();"
        lent = ""
        if override.gives:
            result = f"Given<{override.gives.cpp}>(given)"
            if override.result.endswith("&") or override.gives.take not in ("{0}", "{0}.Get()"):
                lent = f"    mutable std::type_identity_t<{override.gives.cpp}> lent{number}{{}};"
                result = f"(lent{number} = {result})"
            yield f"      return {override.gives.take.format(result)};"
        yield "    }"
        if lent:
            yield lent
    yield "  };"


class Body:
    """The members of one class; `lines` gathers the lists that they point to."""

    def __init__(self, type_):
        self.type = type_
        self.lines = []
        self.scope = type_.functions + "::" if type_.functions else "Self::"
        self.made = "Slot<Self>" if type_.kind == "struct" else "Slot<std::shared_ptr<Self>>"

    def list(self, item, entries):
        if not entries:
            return "{}"
        name = f"list{len(self.lines)}"
        self.lines.append(f"  static constexpr {item} {name}[] = {{{entries}}};")
        return name

    def member(self, name, member):
        found = self.list("Mark", marks(getattr(member, "marks", [])))
        flags = [member.access in ("public", "internal"), member.is_static] + [True] * (member.access == "protected")
        return f"{{{quote(name)}, type, {found}, {', '.join(map(truth, flags))}}}"

    def parameters(self, parameters):
        return self.list("ParameterInfo", ", ".join(
            f"{{{', '.join([quote(p.name), f'Slot<{p.use.cpp}>', *map(truth, (p.use.by_reference, p.is_out, p.may_be_none))])}}}"
            for p in parameters))

    def field(self, field):
        return (f"      {{{self.member(field.name, field)}, Slot<{field.use.cpp}>, {truth(field.is_read_only)}, "
                f"{truth(field.is_constant)}, {self.address(field)}}},")

    def address(self, field):
        place = self.scope + field.cpp if field.is_static else "As<Self>(self)." + field.cpp
        if field.is_constant and field.use.cpp == "Engine::Text":
            return f"[](void*) -> void* {{ static const Engine::Text text({place}); return Address(text); }}"
        return f"[](void* self) -> void* {{ return Address({place}); }}"

    def method(self, method):
        return f"      {self.call(method)},"

    def call(self, method):
        result = f"Slot<{method.result.cpp}>" if method.result else "nullptr"
        head = f"{{{self.member(method.name, method)}, {result}, {self.parameters(method.parameters)}"
        owner = "As<const Self>(self)." if method.is_const else "As<Self>(self)."
        if method.is_static:
            owner = self.scope
        elif method.is_abstract and method.interface:  # overloads of the class would hide it
            owner = f"static_cast<{method.interface}&>(As<Self>(self))."
        arguments = ", ".join(p.use.take.format(f"As<{p.use.cpp}>(in[{i}])") for i, p in enumerate(method.parameters))
        call = f"{method.call}({arguments})"
        if method.function:
            call = ", ".join(part for part in (method.function, arguments) if part) + ")"
            return f"Direct({head}, {self.thunk(method, call)}}})"
        if method.operator:
            return f"Direct({head}, {self.thunk(method, self.operation(method))}}})"
        generic = ""
        if method.generic:
            generic = f", {method.generic[0]}, MethodInfo::GenericResult::{GENERIC_RESULTS.get(method.generic[2], 'Same')}"
        virtual = self.thunk(method, owner + call)
        if method.is_abstract:
            return f"{head}, {virtual}, nullptr{generic}}}"
        if not method.is_virtual:
            return f"Direct({head}, {virtual}, nullptr{generic}}})"
        return f"{head}, {virtual}, {self.thunk(method, f'{owner}Self::{call}')}{generic}}}"

    def operation(self, method):
        values = [p.use.take.format(f"As<{p.use.cpp}>(in[{i}])") for i, p in enumerate(method.parameters)]
        if method.operator == "[]":
            place = f"As<Self>(self)[{values[0]}]"
            return f"{place} = {values[1]}" if method.result is None else place
        if method.call and method.operator:
            return method.call.format(*values)
        if method.operator == "implicit" and self.type.kind != "struct":
            return f"MakeShared<Self>({values[0]})"
        if method.operator in ("implicit", "explicit"):
            return f"static_cast<{method.result.cpp}>({values[0]})"
        return f" {method.operator} ".join(values) if len(values) == 2 else method.operator + values[0]

    def thunk(self, method, call):
        if method.result:
            call = f"new (out) std::type_identity_t<{method.result.cpp}>({method.result.give.format(call)})"
        return THUNK.format(call)

    def constructor(self, constructor):
        arguments = ", ".join(p.use.take.format(f"As<{p.use.cpp}>(in[{i}])") for i, p in enumerate(constructor.parameters))
        if self.type.kind == "struct":
            call = f"new (out) Self{{{arguments}}}"
        elif constructor.access == "public":
            call = f"new (out) std::shared_ptr<Self>(MakeShared<Self>({arguments}))"
        else:
            call = f"new (out) std::shared_ptr<Self>(new Self({arguments}))"
        thunk = THUNK.format(call) if self.type.can_be_made else "nullptr"
        return (f"      Direct({{{self.member('.ctor', constructor)}, {self.made}, "
                f"{self.parameters(constructor.parameters)}, {thunk}}}),")

    def property(self, property_):
        head = f"{self.member(property_.name, property_)}, Slot<{property_.use.cpp}>"
        if property_.data:
            return f"      {{{head}, {self.data(property_)}, {self.address(property_)}}},"
        getter = self.call(property_.getter) if property_.getter else "{}"
        setter = self.call(property_.setter) if property_.setter else "{}"
        return f"      {{{head}, {getter}, {setter}}},"

    def data(self, property_):
        cpp = property_.use.cpp
        place = (self.scope if property_.is_static else "As<Self>(self).") + property_.cpp
        value = self.list("ParameterInfo", f'{{"value", Slot<{cpp}>}}')
        getter = THUNK.format(f"new (out) std::type_identity_t<{cpp}>({place})")
        setter = THUNK.format(f"{place} = As<{cpp}>(in[0])")
        return (f"Direct({{{self.member('get_' + property_.name, property_)}, Slot<{cpp}>, {{}}, {getter}}}), "
                f"Direct({{{self.member('set_' + property_.name, property_)}, nullptr, {value}, {setter}}})")

    def event(self, event):
        cpp = event.use.cpp
        place = self.scope if event.is_static else "As<Self>(self)."
        for prefix, call in (("add_", event.add), ("remove_", event.remove)):
            value = self.list("ParameterInfo", f'{{"value", Slot<{cpp}>}}')
            yield (f"      Direct({{{self.member(prefix + event.name, event)}, nullptr, {value}, "
                   f"{THUNK.format(place + call.format(f'As<{cpp}>(in[0])'))}}}),")


def marks(found):
    return ", ".join(f"{{{quote(name)}, {quote(arguments)}}}" for name, arguments in found)


def quote(text):
    return json.dumps(text, ensure_ascii=False)


def truth(value):
    return "true" if value else "false"


def number(value):
    return "INT64_MIN" if value == -2**63 else str(value if value < 2**63 else value - 2**64)

