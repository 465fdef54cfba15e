"""From a library's headers to plain records of its marked types."""

import os
import re
from dataclasses import dataclass, field, replace

from clang import cindex
from clang.cindex import AccessSpecifier, CursorKind, TypeKind

import uses

OPERATORS = {
    ("+", 2): "op_Addition", ("-", 2): "op_Subtraction", ("*", 2): "op_Multiply", ("/", 2): "op_Division",
    ("%", 2): "op_Modulus", ("-", 1): "op_UnaryNegation", ("==", 2): "op_Equality", ("!=", 2): "op_Inequality",
}


class Errors(Exception):
    """A list of lines, each as a compiler would put it."""


@dataclass
class Parameter:
    name: str
    use: uses.Use
    default: str | None = None  # as C# writes it; None: the parameter must be given


@dataclass
class Method:
    name: str
    result: uses.Use | None
    parameters: list
    marks: list
    access: str  # "public", "protected" or "private"
    call: str = ""  # how C++ names it, when that differs
    is_static: bool = False
    is_virtual: bool = False
    is_abstract: bool = False
    is_const: bool = False
    overrides: bool = False  # a method of a base class, not only of an interface
    operator: str = ""  # "+", "[]" for an indexer, "implicit" for a conversion
    generic: "tuple | None" = None  # which parameter takes the type of `Name<T>()`, and what that gives

    def signature(self):
        return self.name, tuple(p.use.cs for p in self.parameters)


@dataclass
class Field:
    name: str
    use: uses.Use
    marks: list
    access: str
    is_static: bool = False
    is_read_only: bool = False
    is_constant: bool = False


@dataclass
class Property:
    name: str
    use: uses.Use
    marks: list
    access: str
    getter: Method | None = None
    setter: Method | None = None
    data: str = ""  # the field behind it, when it is plain data
    is_static: bool = False


@dataclass
class Event:
    name: str
    use: uses.Use
    access: str
    add: str  # how C++ puts a listener in and takes it out, with {} for the listener
    remove: str
    is_static: bool = False

    @classmethod
    def of(cls, name, use, access, place, is_static):
        return cls(name, use, access, place + " += {}", place + " -= {}", is_static)


@dataclass
class Type:
    cpp: str
    name: str  # "Zoo.Animal+Size"
    kind: str  # "class", "struct", "interface" or "enum"
    marks: list
    access: str
    outer: str = ""  # the name of the marked class around it
    bases: list = field(default_factory=list)  # of (cpp, cs, is interface)
    fields: list = field(default_factory=list)
    properties: list = field(default_factory=list)
    events: list = field(default_factory=list)
    methods: list = field(default_factory=list)
    constructors: list | None = field(default_factory=list)  # None: only the compiler's own
    members: list = field(default_factory=list)
    underlying: uses.Use | None = None
    can_be_made: bool = True  # neither abstract nor with a hidden destructor

    @property
    def cs(self):
        return "global::" + self.name.replace("+", ".")


@dataclass
class Library:
    headers: list
    types: list
    containers: list  # of C++ names
    left_out: list
    dependencies: list


def read(names, flags):
    names = sorted(os.path.abspath(name) for name in names)
    source = "".join(f'#include "{name}"\n' for name in names)
    unit = cindex.Index.create().parse(
        "types.cpp", args=["-DNIMBRA_TYPEGEN", "-Wno-everything", *flags], unsaved_files=[("types.cpp", source)],
        options=cindex.TranslationUnit.PARSE_SKIP_FUNCTION_BODIES)
    errors = [f"{place(d.location)}: error: {d.spelling}" for d in unit.diagnostics if d.severity >= d.Error]
    if errors:
        raise Errors(errors)
    reader = Reader(names)
    reader.walk(unit.cursor)
    if reader.errors:
        raise Errors(reader.errors)
    included = {os.path.realpath(i.include.name) for i in unit.get_includes()}
    dependencies = sorted(name for name in included if not name.startswith("/usr/"))
    folders = sorted((os.path.abspath(f[2:]) + "/" for f in flags if f.startswith("-I")), key=len, reverse=True)
    used = [next((n.removeprefix(f) for f in folders if n.startswith(f)), n) for n in sorted(reader.used)]
    return Library(used, reader.types, sorted(reader.table.containers), reader.left_out, dependencies)


def place(location):
    return f"{location.file.name if location.file else '?'}:{location.line}:{location.column}"


class Reader:
    def __init__(self, names):
        self.names = set(names)
        self.table = uses.Table()
        self.types = []
        self.used = set()  # headers with types
        self.errors = []
        self.left_out = []
        self.sources = {}
        self.paths = {}

    def error(self, cursor, text):
        self.errors.append(f"{place(cursor.location)}: error: {text}")

    def skip(self, cursor, reason):
        self.left_out.append(f"{place(cursor.location)}: {cursor.semantic_parent.spelling}::{cursor.spelling}: {reason}")

    def walk(self, parent):
        for cursor in parent.get_children():
            if cursor.kind == CursorKind.NAMESPACE:
                if cursor.spelling and self.is_ours(cursor):
                    self.walk(cursor)
            elif cursor.kind == CursorKind.ENUM_DECL:
                if cursor.is_definition() and self.is_ours(cursor) and self.table.knows(cursor):
                    self.add(cursor, self.enumeration(cursor))
            elif cursor.kind in uses.RECORDS:
                if cursor.is_definition() and self.is_ours(cursor):
                    if self.table.mark_of(cursor):
                        self.add(cursor, self.record(cursor))
                    self.walk(cursor)
            elif cursor.kind == CursorKind.CLASS_TEMPLATE and self.is_ours(cursor) and self.table.mark_of(cursor):
                self.error(cursor, "REFLECT() can't stand in a template; mark the classes derived from it")

    def add(self, cursor, type_):
        self.types.append(type_)
        self.used.add(self.file_of(cursor))

    def is_ours(self, cursor):
        return self.file_of(cursor) in self.names

    def file_of(self, cursor):
        name = cursor.location.file.name if cursor.location.file else ""
        if name not in self.paths:
            self.paths[name] = os.path.abspath(name)
        return self.paths[name]

    def outer(self, cursor):
        parent = cursor.semantic_parent
        return self.table.full_name(parent) if parent.kind in uses.RECORDS and self.table.mark_of(parent) else ""

    def enumeration(self, cursor):
        underlying = self.table.use(cursor.enum_type)
        members = [(c.spelling, c.enum_value) for c in cursor.get_children() if c.kind == CursorKind.ENUM_CONSTANT_DECL]
        if underlying.cs in ("byte", "ushort", "uint", "ulong"):  # libclang takes their numbers for signed ones
            members = [(name, value % 2 ** (8 * cursor.enum_type.get_size())) for name, value in members]
        marks = marks_of(cursor)
        return Type(uses.cpp_path(cursor), self.table.full_name(cursor), "enum", marks, access_of(cursor),
                    self.outer(cursor), members=members, underlying=underlying)

    def implemented_in_between(self, cursor):
        """The methods of its interfaces that a class leaves to an unmarked base. C# wants to see them in the class."""
        if cursor.is_abstract_record():
            return []
        settled = {method.get_usr() for member in cursor.get_children() for method in uses.all_overridden(member)}
        interfaces, left = [], []

        def visit(owner, is_inherited):
            for base in self.table.marked_bases(owner.type):
                is_interface = self.table.kind_of(base) == "interface"
                if is_inherited or not is_interface:
                    settled.update(member.get_usr() for member in base.get_children())
                else:
                    interfaces.append(base)
                visit(base, is_inherited or not is_interface)

        visit(cursor, False)
        for member in (member for interface in interfaces for member in interface.get_children()):
            is_asked_for = member.kind == CursorKind.CXX_METHOD and member.is_pure_virtual_method()
            if is_asked_for and member.get_usr() not in settled:
                settled.update(method.get_usr() for method in [member, *uses.all_overridden(member)])
                left.append(member)
        return left

    def record(self, cursor):
        mark = self.table.mark_of(cursor)
        for unknown in mark.unknown:
            self.error(cursor, f"REFLECT() doesn't know '{unknown}'")
        type_ = Type(uses.cpp_path(cursor), self.table.full_name(cursor), self.table.kind_of(cursor), mark.marks,
                     access_of(cursor), self.outer(cursor))
        for base in self.table.marked_bases(cursor.type):
            type_.bases.append((uses.cpp_path(base), self.table.cs_name(base),
                                self.table.kind_of(base) == "interface"))
        # C# wants the base class first, and has but one.
        type_.bases.sort(key=lambda base: base[2])
        if sum(not base[2] for base in type_.bases) > 1:
            self.error(cursor, f"'{cursor.spelling}' has two base classes; all but one must be interfaces")

        getters = []
        setters = {}
        templates = {}
        has_constructor = False
        type_.can_be_made = not cursor.is_abstract_record()
        for member in [*cursor.get_children(), *self.implemented_in_between(cursor)]:
            notes = annotations(member)
            if "hidden" in notes:
                has_constructor |= member.kind == CursorKind.CONSTRUCTOR
                continue
            if member.kind == CursorKind.FIELD_DECL or member.kind == CursorKind.VAR_DECL:
                self.data(type_, member, "property" in notes)
            elif member.kind == CursorKind.CONSTRUCTOR:
                has_constructor = True
                self.constructor(type_, member)
            elif member.kind == CursorKind.FUNCTION_TEMPLATE:
                templates[member.spelling] = member
            elif member.kind == CursorKind.FRIEND_DECL:
                for function in member.get_children():
                    if function.kind == CursorKind.FUNCTION_DECL:
                        self.operator(type_, function, cursor)
            elif member.kind == CursorKind.CONVERSION_FUNCTION:
                self.condition(type_, member, cursor)
            elif member.kind == CursorKind.DESTRUCTOR:
                type_.can_be_made &= access_of(member) == "public"
            elif member.kind == CursorKind.USING_DECLARATION:
                self.inherited_constructors(type_, cursor, member)
                # How a class shows what it has from a template.
                for method in uses.named(member):
                    if method.kind == CursorKind.CXX_METHOD:
                        if re.match(r"operator\W", method.spelling):
                            self.operator(type_, method, cursor)
                        else:
                            self.method(type_, method)
            elif member.kind == CursorKind.CXX_METHOD and member.spelling != "ReflectMark":
                if is_deleted(member):
                    continue
                if re.match(r"operator\W", member.spelling):
                    self.operator(type_, member, cursor)
                elif "property" in notes:
                    getters.append(member)
                elif member.spelling.startswith("Set") and len(list(member.get_arguments())) == 1:
                    setters.setdefault(member.spelling[3:], []).append(member)
                else:
                    self.method(type_, member)
        self.properties(type_, getters, setters)
        if not cursor.is_abstract_record():  # what was read from an interface has a body here
            accessors = [method for p in type_.properties for method in (p.getter, p.setter) if method]
            for method in type_.methods + accessors:
                method.is_abstract = False
        if not has_constructor and not type_.constructors:
            type_.constructors = None
            if type_.kind == "struct":
                self.constructor_of_fields(type_, cursor)
        type_.methods = without_twins(type_.methods)
        self.find_generics(type_, templates)
        return type_

    def data(self, type_, member, is_property):
        if member.is_bitfield() or not member.spelling:
            return self.skip(member, "a bit field or without a name")
        event = self.table.event(member.type)
        if event:
            type_.events.append(Event.of(member.spelling, event, access_of(member), member.spelling,
                                         member.kind == CursorKind.VAR_DECL))
            return None
        use = self.table.use(member.type)
        if not use or member.type.kind in (TypeKind.LVALUEREFERENCE, TypeKind.RVALUEREFERENCE, TypeKind.POINTER):
            if not use or use.cpp != "const Engine::TypeInfo*":
                return self.skip(member, f"C# has no '{member.type.spelling}'")
        is_static = member.kind == CursorKind.VAR_DECL
        is_constant = is_static and "constexpr" in self.text(member).split(member.spelling)[0].split()
        common = (member.spelling, use, marks_of(member), access_of(member))
        if is_property:
            type_.properties.append(Property(*common, data=member.spelling, is_static=is_static))
        else:
            type_.fields.append(Field(*common, is_static, member.type.is_const_qualified(), is_constant))
        return None

    def constructor(self, type_, cursor):
        if is_deleted(cursor) or cursor.is_copy_constructor() or cursor.is_move_constructor():
            return
        parameters = self.parameters(cursor)
        if parameters is None:
            return
        required = next((i for i, p in enumerate(parameters) if p.default is not None), len(parameters))
        for count in range(len(parameters), required - 1, -1):
            given = [Parameter(p.name, p.use) for p in parameters[:count]]
            method = Method(".ctor", None, given, marks_of(cursor), access_of(cursor))
            if method.signature() not in [m.signature() for m in type_.constructors]:
                type_.constructors.append(method)
        if type_.kind == "struct" and len(parameters) == 1 and cursor.is_converting_constructor():
            made = uses.Use(type_.cpp, type_.cs)
        elif "Implicit" in dict(marks_of(cursor)):  # C++ can't say so of a class that lives in a `shared_ptr`
            made = uses.Use(f"std::shared_ptr<{type_.cpp}>", type_.cs, is_nullable=True)
        else:
            return
        type_.methods.append(Method("op_Implicit", made, parameters, [], "public", is_static=True, operator="implicit"))

    def constructor_of_fields(self, type_, cursor):
        """Plain structs are made from all their fields, in order."""
        fields = [f for f in type_.fields + type_.properties if not f.is_static]
        names = [c.spelling for c in cursor.get_children() if c.kind == CursorKind.FIELD_DECL]
        if not names or type_.bases or sorted(f.name for f in fields) != sorted(names):
            return
        if all(f.access == "public" for f in fields):
            fields.sort(key=lambda f: names.index(f.name))
            given = [Parameter(f.name, f.use) for f in fields]
            type_.constructors = [Method(".ctor", None, given, [], "public"), Method(".ctor", None, [], [], "public")]

    def inherited_constructors(self, type_, owner, using):
        # libclang calls an inherited constructor after either class, or after a template's parameter.
        name = using.spelling.split("<")[0]
        for base, scope in self.table.bases(owner.type):
            if name not in (owner.spelling, base.spelling) and not name.startswith("type-parameter"):
                continue
            for member in scope.get_children():
                if member.kind == CursorKind.CONSTRUCTOR and access_of(member) != "private":
                    self.constructor(type_, member)
                elif member.kind == CursorKind.USING_DECLARATION:
                    self.inherited_constructors(type_, base, member)

    def method(self, type_, cursor):
        parameters = self.parameters(cursor)
        # What C# calls the text of an object.
        name = "ToString" if cursor.spelling == "ToText" and not parameters else cursor.spelling
        if parameters is None:
            return None
        result = None
        if cursor.result_type.get_canonical().kind != TypeKind.VOID:
            result = self.table.use(cursor.result_type, "result")
            if not result:
                return self.skip(cursor, f"C# has no '{cursor.result_type.spelling}'")
        while True:
            # A default that C# can't write becomes an overload without the parameter.
            cut = next((i for i in reversed(range(len(parameters))) if parameters[i].default == ""), None)
            given = [Parameter(p.name, p.use, p.default if cut is None or i > cut else None)
                     for i, p in enumerate(parameters)]
            type_.methods.append(self.make_method(cursor, name, result, given))
            if cut is None:
                return None
            parameters = parameters[:cut]

    def operator(self, type_, cursor, owner):
        """Operators of structs become static methods, as in C#; an indexer works on any object."""
        symbol = cursor.spelling.removeprefix("operator")
        is_member = cursor.kind == CursorKind.CXX_METHOD
        parameters = self.parameters(cursor)
        result = self.table.use(cursor.result_type, "result")
        place = None
        if symbol == "[]" and is_member and not result:
            # An `Entry<T>`, or whatever its name, that reads as a T and can be assigned.
            place = next(iter(uses.template_arguments(cursor.result_type.get_canonical())), None)
            result = place and self.table.use(place, "result")
        if parameters is None or not result:
            return
        if symbol == "[]" and is_member:
            getter = self.make_method(cursor, "get_Item", result, parameters)
            getter.operator = symbol
            type_.methods.append(getter)
            is_reference = cursor.result_type.get_canonical().kind == TypeKind.LVALUEREFERENCE
            if place or (is_reference and not getter.is_const):
                value = self.table.use(place or uses.unreferenced(cursor.result_type))
                setter = replace(getter, name="set_Item", result=None, parameters=[*parameters, Parameter("value", value)])
                type_.methods.append(setter)
        elif type_.kind == "struct":
            if is_member:
                parameters.insert(0, Parameter("left", self.table.use(owner.type)))
            name = OPERATORS.get((symbol, len(parameters)))
            if name:
                method = Method(name, result, parameters, [], "public", is_static=True, operator=symbol)
                type_.methods.append(method)
                if symbol == "==" and not any(m.name == "op_Inequality" for m in type_.methods):
                    type_.methods.append(replace(method, name="op_Inequality", operator="!="))

    def condition(self, type_, cursor, owner):
        """What C++ can ask `if (x)`, C# can ask so too."""
        if type_.kind == "struct" and cursor.result_type.kind == TypeKind.BOOL:
            value = Parameter("value", self.table.use(owner.type))
            type_.methods.append(Method("op_Implicit", self.table.use(cursor.result_type), [value], [], "public",
                                        is_static=True, operator="implicit"))

    def find_generics(self, type_, templates):
        """`Find<T>()` in C# is a call of `Find(const TypeInfo&)` where both exist. The mark `Generic(Find)` makes another
        method stand for it."""
        for method in type_.methods:
            name = dict(method.marks).get("Generic", method.name)
            index = next((i for i, p in enumerate(method.parameters) if p.use.take.startswith("Target(")
                          and p.use.cs == "global::System.Type"), None)
            if index is None or name not in templates:
                continue
            if any(m.generic and m.generic[1] == name and len(m.parameters) == len(method.parameters) for m in type_.methods):
                continue
            result = method.result.cs if method.result else "void"
            method.generic = (index, name, uses.generic_result(templates[name].result_type.spelling, result))

    def make_method(self, cursor, name, result, parameters):
        kinds = {self.table.kind_of(base.semantic_parent) for base in uses.overridden(cursor)
                 if self.table.mark_of(base.semantic_parent)}
        # C# wants what an interface asks for to be public.
        access = "public" if "interface" in kinds else access_of(cursor)
        return Method(name, result, parameters, marks_of(cursor), access, cursor.spelling, cursor.is_static_method(),
                      cursor.is_virtual_method(), cursor.is_pure_virtual_method(), cursor.is_const_method(),
                      bool(kinds - {"interface"}))

    def parameters(self, cursor):
        parameters = []
        for index, parameter in enumerate(cursor.get_arguments()):
            use = self.table.use(parameter.type, "parameter")
            if not use:
                self.skip(cursor, f"C# has no '{parameter.type.spelling}'")
                return None
            text = self.text(parameter).partition("=")
            default = uses.constant(text[2].strip(), use) if text[1] else None
            parameters.append(Parameter(parameter.spelling or f"argument{index}", use, default))
        names = [parameter.name for parameter in parameters]
        for i, parameter in enumerate(parameters):
            if names.count(names[i]) > 1:  # of a parameter pack
                parameter.name += str(i + 1)
        return parameters

    def properties(self, type_, getters, setters):
        for cursor in getters:
            arguments = list(cursor.get_arguments())
            if arguments:
                prefix, name = re.match(r"(Set|Add|Remove|)(.*)", cursor.spelling).groups()
                if not prefix or len(arguments) > 1:
                    self.error(cursor, "a property is read without arguments")
                elif prefix == "Set":  # a property that can only be written
                    setters.setdefault(name, []).append(cursor)
                elif prefix == "Add":
                    listener = self.table.use(arguments[0].type, "parameter")
                    type_.events.append(Event(name, listener, access_of(cursor), f"Add{name}({{}})", f"Remove{name}({{}})",
                                              cursor.is_static_method()))
                continue
            if cursor.result_type.get_canonical().kind == TypeKind.VOID:
                self.error(cursor, "a property gives a value")
                continue
            event = self.table.event(cursor.result_type)
            if event:
                type_.events.append(Event.of(cursor.spelling, event, access_of(cursor), cursor.spelling + "()",
                                             cursor.is_static_method()))
                continue
            use = self.table.use(cursor.result_type, "result")
            if not use:
                self.skip(cursor, f"C# has no '{cursor.result_type.spelling}'")
                continue
            name = re.sub(r"^Get(?=[A-Z])", "", cursor.spelling)
            property_ = Property(name, use, marks_of(cursor), access_of(cursor),
                                 self.make_method(cursor, "get_" + name, use, []), is_static=cursor.is_static_method())
            for setter in setters.get(name, []):
                value = self.table.use(next(setter.get_arguments()).type, "parameter")
                if value and value.cs == use.cs:
                    self.set_with(property_, setter, value)
                    setters[name].remove(setter)
                    break
            type_.properties.append(property_)
        for name, left in setters.items():
            for setter in left:
                if "property" not in annotations(setter):
                    self.method(type_, setter)
                    continue
                value = self.table.use(next(setter.get_arguments()).type, "parameter")
                if value:
                    property_ = Property(name, value, marks_of(setter), access_of(setter),
                                         is_static=setter.is_static_method())
                    self.set_with(property_, setter, value)
                    type_.properties.append(property_)

    def set_with(self, property_, setter, value):
        property_.setter = self.make_method(setter, "set_" + property_.name, None, [Parameter("value", value)])

    def text(self, cursor):
        start, end = cursor.extent.start, cursor.extent.end
        if not start.file:
            return ""
        if start.file.name not in self.sources:
            with open(start.file.name, "rb") as file:
                self.sources[start.file.name] = file.read()
        return self.sources[start.file.name][start.offset:end.offset].decode("utf-8", "replace")


def annotations(cursor):
    """A method is a property, or hidden, when what it overrides is."""
    notes = [c.spelling for c in cursor.get_children() if c.kind == CursorKind.ANNOTATE_ATTR]
    if cursor.kind == CursorKind.CXX_METHOD and cursor.is_virtual_method():
        for base in uses.overridden(cursor):
            notes += [note for note in annotations(base) if note in ("property", "hidden")]
    return notes


def marks_of(cursor):
    return [mark for note in annotations(cursor) if note.startswith("mark:") for mark in uses.marks(note[5:])]


def access_of(cursor):
    return {AccessSpecifier.PRIVATE: "private", AccessSpecifier.PROTECTED: "protected"}.get(
        cursor.access_specifier, "public")


def is_deleted(cursor):
    return cursor.availability == cindex.AvailabilityKind.NOT_AVAILABLE


def without_twins(methods):
    """Const and other overloads of one C++ method are one to C#."""
    found = {}
    for method in methods:
        twin = found.get(method.signature())
        if twin is None or (twin.is_const and not method.is_const):
            found[method.signature()] = method
    return list(found.values())
