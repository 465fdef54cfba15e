"""From a library's headers to plain records of its marked types."""

import linecache
import os
import re
from dataclasses import dataclass, field, replace

from clang import cindex
from clang.cindex import AccessSpecifier, CursorKind, TypeKind

import uses
from library import Event, Field, Library, Method, Override, Parameter, Property, Type
from marks import KNOWN

OPERATORS = {
    ("+", 2): "op_Addition", ("-", 2): "op_Subtraction", ("*", 2): "op_Multiply", ("/", 2): "op_Division",
    ("%", 2): "op_Modulus", ("-", 1): "op_UnaryNegation", ("+", 1): "op_UnaryPlus", ("!", 1): "op_LogicalNot",
    ("~", 1): "op_OnesComplement", ("&", 2): "op_BitwiseAnd", ("|", 2): "op_BitwiseOr", ("^", 2): "op_ExclusiveOr",
    ("==", 2): "op_Equality", ("!=", 2): "op_Inequality", ("<", 2): "op_LessThan", (">", 2): "op_GreaterThan",
    ("<=", 2): "op_LessThanOrEqual", (">=", 2): "op_GreaterThanOrEqual",
}
# C# wants both of a pair; C++ works out the other one by itself, or has all four from one.
PARTNERS = {"==": ["!="], "!=": ["=="], "<": [">"], ">": ["<"], "<=": [">="], ">=": ["<="],
            "<=>": ["<", ">", "<=", ">="]}
SYMBOLS = {symbol for symbol, _ in OPERATORS} | {"<=>"}
MIRRORED = {"<": ">", ">": "<", "<=": ">=", ">=": "<="}


class Errors(Exception):
    """A list of lines, each as a compiler would put it."""


@dataclass
class Found:
    """What is put together once all members of a class are known."""
    getters: list = field(default_factory=list)
    setters: dict = field(default_factory=dict)  # by the names of their properties
    templates: dict = field(default_factory=dict)
    has_constructor: bool = False


def read(names, flags):
    names = sorted(os.path.abspath(name) for name in names)
    source = "".join(f'#include "{name}"\n' for name in names)
    options = cindex.TranslationUnit.PARSE_SKIP_FUNCTION_BODIES
    unit = cindex.Index.create().parse(SOURCE, args=["-DNIMBRA_TYPEGEN", "-Dfinal=", "-Wno-everything", *flags],
                                       unsaved_files=[(SOURCE, source)], options=options)
    check(unit)
    if inherited := inherited_from_templates(Reader(names), unit.cursor):
        unit.reparse([(SOURCE, source + inherited)], options)
        check(unit)
    reader = Reader(names)
    for cursor in unit.cursor.get_children():
        if cursor.spelling.startswith(INHERITED):
            reader.inherited[cursor.spelling] = [c for c in cursor.get_children() if c.kind == CursorKind.USING_DECLARATION]
    reader.walk(unit.cursor)
    reader.attach_functions()
    if reader.errors:
        raise Errors(reader.errors)
    included = {os.path.realpath(i.include.name) for i in unit.get_includes()}
    dependencies = sorted(name for name in included if not name.startswith("/usr/"))
    folders = sorted((os.path.abspath(f[2:]) + "/" for f in flags if f.startswith("-I")), key=len, reverse=True)
    used = [next((n.removeprefix(f) for f in folders if n.startswith(f)), n) for n in sorted(reader.used)]
    return Library(used, reader.types, sorted(reader.table.containers), reader.left_out, dependencies)


SOURCE = "types.cpp"


def check(unit):
    errors = [f"{place(d.location)}: error: {d.spelling}" for d in unit.diagnostics if d.severity >= d.Error]
    if errors:
        raise Errors(errors)


INHERITED = "InheritedBy"


def inherited_from_templates(reader, root):
    """What the marked classes have from template bases, as C++ that names each member: only the compiler can fill in
    the template's arguments, and it does so where a member is named."""
    lines = []
    for cursor in reader.marked_classes(root):
        seen = {member.spelling for member in cursor.get_children()}
        names = {}
        for scope in reader.table.template_bases(cursor.type):
            for member in scope.get_children():
                if (member.kind in (CursorKind.CXX_METHOD, CursorKind.FIELD_DECL, CursorKind.VAR_DECL)
                        and member.spelling not in seen and re.match(r"(?!operator\W)\w", member.spelling)
                        and (access_of(member) == "public" or is_for_heirs(member))
                        and "hidden" not in annotations(member)):
                    names[member.spelling] = f"using {uses.cpp_path(cursor)}::{member.spelling};"
        if names:
            lines.append(f"struct {inherited_name(cursor)} : {uses.cpp_path(cursor)} {{ {' '.join(names.values())} }};\n")
    return "".join(lines)


def is_for_heirs(cursor):
    return access_of(cursor) == "protected" and cursor.kind == CursorKind.CXX_METHOD and cursor.is_virtual_method()


def inherited_name(cursor):
    return INHERITED + re.sub(r"\W", "_", uses.cpp_path(cursor))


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
        self.inherited = {}  # by the names that `inherited_from_templates` gives
        self.interfaces = {}  # that others extend, by their cursors
        self.functions = []  # that belong to the class of their first parameter

    def error(self, cursor, text):
        line = f"{place(cursor.location)}: error: {text}"
        if line not in self.errors:  # what comes from a template does so more than once
            self.errors.append(line)

    def check_marks(self, *cursors):
        for cursor in cursors:
            if cursor.kind not in uses.RECORDS:
                self.check(cursor, [name for name, _ in marks_of(cursor)], kind_of_marked(cursor))
            elif any(note.startswith("mark:") for note in annotations(cursor)):
                self.error(cursor, f"the marks of '{cursor.spelling}' belong into its REFLECT()")

    def check(self, cursor, marks, kind):
        for name in marks:
            if name not in KNOWN:
                self.error(cursor, f"there is no mark '{name}'; tools/typegen/marks.py lists them")
            elif kind not in (meant := KNOWN[name][0]) and meant != "anything":
                self.error(cursor, f"'{name}' is no mark for {with_article(kind)}, but for {with_article(meant)}")

    def check_named(self, type_, cursor, templates):
        """Some marks name another member of the class."""
        members = {"Sets": {property_.name for property_ in type_.properties}, "Generic": templates}
        for member in cursor.get_children():
            for mark, name in marks_of(member):
                if mark in members and name not in members[mark] and not uses.overridden(member):
                    self.error(member, f"'{mark}({name})' names nothing that '{cursor.spelling}' has")

    def skip(self, cursor, reason):
        """Leaves out a member. Of what is public, somebody has to say that this is meant."""
        name = member_name(cursor)
        self.left_out.append(f"{place(cursor.location)}: {name}: {reason}")
        if access_of(cursor) == access_of(cursor.semantic_parent) == "public":
            self.error(cursor, f"{name} is public, but {reason}; change that, or mark it HIDDEN")

    def marked_classes(self, parent):
        for cursor in parent.get_children():
            if cursor.kind == CursorKind.NAMESPACE or (cursor.kind in uses.RECORDS and cursor.is_definition()):
                if self.is_ours(cursor):
                    if cursor.kind != CursorKind.NAMESPACE and self.table.mark_of(cursor):
                        yield cursor
                    yield from self.marked_classes(cursor)

    def walk(self, parent):
        for cursor in parent.get_children():
            if cursor.kind == CursorKind.NAMESPACE:
                if cursor.spelling and self.is_ours(cursor):
                    if uses.is_static_class(cursor):
                        self.add(cursor, self.static_class(cursor))
                    self.walk(cursor)
            elif cursor.kind == CursorKind.ENUM_DECL:
                if cursor.is_definition() and self.is_ours(cursor) and self.table.knows(cursor):
                    self.add(cursor, self.enumeration(cursor))
            elif cursor.kind in uses.RECORDS:
                if cursor.is_definition() and self.is_ours(cursor):
                    if self.table.mark_of(cursor):
                        self.add(cursor, self.record(cursor))
                    elif self.table.derives_from_object(cursor) and "hidden" not in annotations(cursor):
                        self.error(cursor, f"'{cursor.spelling}' has no REFLECT(); add that, or mark it HIDDEN")
                    self.walk(cursor)
            elif cursor.kind == CursorKind.CLASS_TEMPLATE and self.is_ours(cursor) and self.table.mark_of(cursor):
                self.error(cursor, "REFLECT() can't stand in a template; mark the classes derived from it")
            elif cursor.kind == CursorKind.FUNCTION_DECL and self.is_ours(cursor):
                self.check_marks(cursor)
                if re.match(r"operator\W", cursor.spelling) or "Method" in dict(marks_of(cursor)):
                    self.functions.append(cursor)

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
        is_class = uses.is_static_class(parent) or (parent.kind in uses.RECORDS and self.table.mark_of(parent))
        return self.table.full_name(parent) if is_class else ""

    def enumeration(self, cursor):
        underlying = self.table.use(cursor.enum_type)
        constants = [c for c in cursor.get_children() if c.kind == CursorKind.ENUM_CONSTANT_DECL]
        self.check_marks(cursor, *constants)
        is_unsigned = underlying.cs in ("byte", "ushort", "uint", "ulong")  # libclang takes their numbers for signed ones
        range_ = 2 ** (8 * cursor.enum_type.get_size())
        members = [(name_of(c), c.enum_value % range_ if is_unsigned else c.enum_value, comment_of(c)) for c in constants]
        marks = marks_of(cursor)
        return Type(uses.cpp_path(cursor), self.table.full_name(cursor), "enum", marks, access_of(cursor),
                    self.outer(cursor), members=members, underlying=underlying, comment=comment_of(cursor))

    def implemented_in_between(self, cursor):
        """The methods of its interfaces that a class leaves to an unmarked base, or to its heirs. C# wants to see them in
        the class."""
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
        self.check_marks(cursor)
        self.check(cursor, [*mark.unknown, *dict(mark.marks)], "class")
        type_ = Type(uses.cpp_path(cursor), self.table.full_name(cursor), self.table.kind_of(cursor), mark.marks,
                     access_of(cursor), self.outer(cursor), comment=comment_of(cursor))
        for base in self.table.marked_bases(cursor.type):
            type_.bases.append((uses.cpp_path(base), self.table.cs_name(base),
                                self.table.kind_of(base) == "interface"))
        # C# wants the base class first, and has but one.
        type_.bases.sort(key=lambda base: base[2])
        if sum(not base[2] for base in type_.bases) > 1:
            self.error(cursor, f"'{cursor.spelling}' has two base classes; all but one must be interfaces")

        found = Found()
        type_.can_be_made = not cursor.is_abstract_record()
        in_templates = self.inherited.get(inherited_name(cursor), [])
        known = {member.spelling for member in in_templates}
        in_between = []
        if type_.kind != "interface":  # an interface asks for no more than it says
            in_between = [member for member in self.implemented_in_between(cursor) if member.spelling not in known]
        for member in [*cursor.get_children(), *in_between, *in_templates]:
            self.member(type_, cursor, member, found)
        self.properties(type_, found.getters, found.setters)
        if not cursor.is_abstract_record():  # what was read from an interface has a body here
            accessors = [method for p in type_.properties for method in (p.getter, p.setter) if method]
            for method in type_.methods + accessors:
                method.is_abstract = False
        if not found.has_constructor and not type_.constructors:
            type_.constructors = None
            if type_.kind == "struct":
                self.constructor_of_fields(type_, cursor)
        type_.methods = without_twins(type_.methods)
        self.check_named(type_, cursor, found.templates)
        self.find_generics(type_, found.templates)
        if type_.kind == "interface":
            self.find_overrides(type_, cursor)
        return type_

    def find_overrides(self, type_, cursor):
        """What the type table can implement in the place of others: see `Forwarder`."""
        methods = [(f"methods[{i}]", method.override) for i, method in enumerate(type_.methods)]
        for i, event in enumerate(type_.events):
            methods += [(f"methods[{len(type_.methods) + 2 * i + j}]", accessor) for j, accessor in enumerate(event.overrides)]
        for i, property_ in enumerate(type_.properties):
            accessors = (("getter", property_.getter), ("setter", property_.setter))
            methods += [(f"properties[{i}].{name}", method.override) for name, method in accessors if method]
        for entry, override in methods:
            if override:
                override = replace(override, entry=f"Described<{type_.cpp}>::info.{entry}")
                type_.overrides.setdefault((override.name, override.parameters, override.is_const), override)
        for base in self.table.marked_bases(cursor.type):
            if base.hash not in self.interfaces:
                self.interfaces[base.hash] = self.record(base)
            type_.overrides = self.interfaces[base.hash].overrides | type_.overrides

    def member(self, type_, owner, member, found):
        self.check_marks(member)
        notes = annotations(member)
        # Nobody reflects on the inside of the engine, but errors are carried over to C# by their fields.
        is_inside = (access_of(member) == "private" and not notes
                     and type_.cpp.startswith("Engine::") and not type_.name.startswith("System."))
        if "hidden" in notes or is_inside:
            found.has_constructor |= member.kind == CursorKind.CONSTRUCTOR
        elif member.kind in (CursorKind.FIELD_DECL, CursorKind.VAR_DECL):
            self.data(type_, member, "property" in notes)
        elif member.kind == CursorKind.CONSTRUCTOR:
            found.has_constructor = True
            self.constructor(type_, member)
        elif member.kind == CursorKind.FUNCTION_TEMPLATE:
            found.templates[member.spelling] = member
        elif member.kind == CursorKind.FRIEND_DECL:
            for function in member.get_children():
                if function.kind == CursorKind.FUNCTION_DECL and "hidden" not in annotations(function):
                    self.operator(type_, function, owner)
        elif member.kind == CursorKind.CONVERSION_FUNCTION:
            self.conversion(type_, member, owner)
        elif member.kind == CursorKind.DESTRUCTOR:
            type_.can_be_made &= access_of(member) == "public"
        elif member.kind == CursorKind.USING_DECLARATION:
            self.inherited_constructors(type_, owner, member)
            # How a class shows what it has from a template.
            for named in uses.named(member):
                if named.kind in (CursorKind.CXX_METHOD, CursorKind.FIELD_DECL, CursorKind.VAR_DECL):
                    self.member(type_, owner, named, found)
        elif member.kind in (CursorKind.CXX_METHOD, CursorKind.FUNCTION_DECL) and member.spelling != "ReflectMark":
            is_setter = (member.spelling.startswith("Set") and len(list(member.get_arguments())) == 1
                         and member.result_type.kind == TypeKind.VOID and "Method" not in dict(marks_of(member)))
            if is_deleted(member):
                return
            if re.match(r"operator\W", member.spelling):
                self.operator(type_, member, owner)
            elif "property" in notes:
                found.getters.append(member)
            elif is_setter:
                found.setters.setdefault(member.spelling[3:], []).append(member)
            else:
                self.method(type_, member)

    def static_class(self, cursor):
        """A namespace of functions."""
        self.check_marks(cursor)
        type_ = Type(uses.cpp_path(cursor) + "::Functions", self.table.full_name(cursor), "class", marks_of(cursor),
                     "public", can_be_made=False, functions=uses.cpp_path(cursor), comment=comment_of(cursor))
        found = Found()
        for member in cursor.get_children():
            if member.kind in (CursorKind.FUNCTION_DECL, CursorKind.VAR_DECL, CursorKind.FUNCTION_TEMPLATE):
                self.member(type_, cursor, member, found)
        self.properties(type_, found.getters, found.setters)
        type_.methods = without_twins(type_.methods)
        self.check_named(type_, cursor, found.templates)
        self.find_generics(type_, found.templates)
        return type_

    def attach_functions(self):
        """Operators, and functions with the mark `Method`, belong to the class of a parameter."""
        types = {type_.cpp: type_ for type_ in self.types}
        for cursor in self.functions:
            owners = [types.get(uses.cpp_path(uses.pointed_at(p.type))) for p in cursor.get_arguments()]
            if re.match(r"operator\W", cursor.spelling):
                if owner := next((o for o in owners if o and o.kind == "struct"), None):
                    self.operator(owner, cursor, None)
            elif owners and owners[0]:
                before = len(owners[0].methods)
                self.method(owners[0], cursor)
                for method in owners[0].methods[before:]:
                    self_ = "{0}" if method.parameters[0].use.cpp.startswith("Engine::Ref") else "*{0}"
                    method.function = f"{uses.cpp_path(cursor)}({self_.format('&As<Self>(self)')}"
                    method.parameters = method.parameters[1:]
                    method.is_static = False
            else:
                self.error(cursor, f"'{cursor.spelling}' can't be a method: its first parameter is of no class here")

    def data(self, type_, member, is_property):
        if member.is_bitfield() or not member.spelling:
            return self.skip(member, "a bit field or without a name")
        event = self.table.event(member.type)
        if event:
            type_.events.append(event_of(member, event, member.spelling))
            return None
        is_constant = is_static(member) and "constexpr" in self.text(member).split(member.spelling)[0].split()
        use = self.table.use(member.type)
        if not use and is_constant:
            use = self.table.text(member.type)
        if not use or member.type.kind in (TypeKind.LVALUEREFERENCE, TypeKind.RVALUEREFERENCE, TypeKind.POINTER):
            if not use or use.cpp not in ("const Engine::TypeInfo*", "Engine::Text"):
                return self.skip(member, f"C# has no '{member.type.spelling}'")
        common = (name_of(member), use, marks_of(member), access_of(member))
        if access_of(member) == "public" and "Stored" in dict(marks_of(member)):
            self.error(member, f"{member_name(member)} is public, so it is stored without a mark")
        if is_property:
            type_.properties.append(Property(*common, data=member.spelling, is_static=is_static(member),
                                             comment=comment_of(member)))
        else:
            constant = uses.value_of(member, use) if is_constant else ""
            type_.fields.append(Field(member.spelling, *common, is_static(member), member.type.is_const_qualified(),
                                      is_constant, constant, comment_of(member)))
        return None

    def constructor(self, type_, cursor):
        if is_deleted(cursor) or cursor.is_copy_constructor() or cursor.is_move_constructor():
            return
        parameters = self.parameters(cursor)
        if parameters is None:
            return
        for given, is_former in forms(parameters, lambda _: True):
            method = Method(".ctor", None, given, marks_of(cursor), access_of(cursor), comment=comment_of(cursor),
                            is_former=is_former and len(given) > 0)  # generic code asks for a `new()`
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
        fields = {f.cpp: f for f in type_.fields if not f.is_static}
        fields |= {p.data: p for p in type_.properties if p.data and not p.is_static}
        names = [c.spelling for c in cursor.get_children() if c.kind == CursorKind.FIELD_DECL]
        if not names or type_.bases or fields.keys() != set(names):
            return
        if all(f.access == "public" for f in fields.values()):
            given = [Parameter(fields[name].name, uses.taken(fields[name].use)) for name in names]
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
        name = "ToString" if cursor.spelling == "ToText" and not parameters else name_of(cursor)
        if parameters is None:
            return None
        symbol = dict(marks_of(cursor)).get("Operator")
        if symbol:
            name = OPERATORS.get((symbol, len(parameters)), "op_Implicit")
        result = None
        if cursor.result_type.get_canonical().kind != TypeKind.VOID:
            result = self.table.use(cursor.result_type, "result")
            if not result:
                return self.skip(cursor, f"C# has no '{cursor.result_type.spelling}'")
        is_replaced = "Former" in dict(marks_of(cursor))
        for given, is_former in forms(parameters, lambda left_out: left_out.may_be_none):
            method = self.make_method(cursor, name, result, given)
            method.is_former = is_former or is_replaced
            type_.methods.append(method)
            if is_replaced:
                type_.methods.append(replace(method, name="Former" + name, access="internal", is_former=is_former))
        return None

    def operator(self, type_, cursor, owner):
        """Operators of structs become static methods, as in C#; an indexer works on any object."""
        symbol = cursor.spelling.removeprefix("operator")
        is_member = cursor.kind == CursorKind.CXX_METHOD
        if symbol != "[]" and (type_.kind != "struct" or symbol not in SYMBOLS):
            return
        parameters = self.parameters(cursor)
        result = self.table.use(cursor.result_type, "result") if symbol != "<=>" else uses.Use("bool", "bool")
        place = None
        if symbol == "[]" and is_member and not result:
            # An `Entry<T>`, or whatever its name, that reads as a T and can be assigned.
            place = next(iter(uses.template_arguments(cursor.result_type.get_canonical())), None)
            result = place and self.table.use(place, "result")
        if parameters is None:
            return
        if not result:
            self.skip(cursor, f"C# has no '{cursor.result_type.spelling}'")
        elif symbol == "[]" and is_member:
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
            partners = PARTNERS.get(symbol, []) if len(parameters) == 2 else []
            for each in [symbol, *partners]:
                name = OPERATORS.get((each, len(parameters)))
                call = f"{{1}} {symbol} {{0}}" if MIRRORED.get(each) == symbol else ""
                method = Method(name, result, parameters, [], "public", call, is_static=True, operator=each)
                twin = next((m for m in type_.methods if m.signature() == method.signature()), None)
                if name and (not twin or twin.call):
                    type_.methods = [m for m in type_.methods if m is not twin] + [method]

    def conversion(self, type_, cursor, owner):
        """What C++ can ask `if (x)`, C# can ask so too."""
        if type_.kind != "struct":
            return
        result = self.table.use(cursor.result_type, "result")
        if not result:
            return self.skip(cursor, f"C# has no '{cursor.result_type.spelling}'")
        is_implicit = cursor.result_type.kind == TypeKind.BOOL or not cursor.is_explicit_method()
        value = Parameter("value", self.table.use(owner.type))
        type_.methods.append(Method("op_Implicit" if is_implicit else "op_Explicit", result, [value], [], "public",
                                    is_static=True, operator="implicit" if is_implicit else "explicit"))

    def find_generics(self, type_, templates):
        """`Find<T>()` in C# is a call of `Find(const TypeInfo&)` where both exist. The mark `Generic(Find)` makes another
        method stand for it."""
        known = set()
        for method in type_.methods:
            name = dict(method.marks).get("Generic", method.name)
            index = next((i for i, p in enumerate(method.parameters) if p.use.cs == "global::System.Type"), None)
            if index is None or name not in templates:
                continue
            _, types = method.signature()
            if (form := (name, types[:index] + types[index + 1:])) in known:
                continue
            known.add(form)
            result = method.result.cs if method.result else "void"
            method.generic = (index, name, uses.generic_result(templates[name].result_type.spelling, result),
                              "Former" in dict(marks_of(templates[name])))

    def make_method(self, cursor, name, result, parameters):
        kinds = {self.table.kind_of(base.semantic_parent) for base in uses.overridden(cursor)
                 if self.table.mark_of(base.semantic_parent)}
        # C# wants what an interface asks for to be public.
        access = "public" if "interface" in kinds else access_of(cursor)
        owner = cursor.semantic_parent
        is_of_interface = self.table.mark_of(owner) is not None and self.table.kind_of(owner) == "interface"
        return Method(name, result, parameters, marks_of(cursor), access, cursor.spelling, is_static=is_static(cursor),
                      is_virtual=cursor.is_virtual_method(), is_abstract=cursor.is_pure_virtual_method(),
                      is_const=cursor.is_const_method(), interface=uses.cpp_path(owner) if is_of_interface else "",
                      overrides=bool(kinds - {"interface"}), comment=comment_of(cursor),
                      override=self.override(cursor, result, parameters))

    def override(self, cursor, result, parameters):
        if cursor.kind != CursorKind.CXX_METHOD or not cursor.is_virtual_method():
            return None
        can_throw = cursor.exception_specification_kind != cindex.ExceptionSpecificationKind.BASIC_NOEXCEPT
        types = tuple(argument.type.get_canonical().spelling for argument in cursor.get_arguments())
        return Override(cursor.spelling, cursor.result_type.get_canonical().spelling, types, cursor.is_const_method(),
                        can_throw, result, tuple(parameter.use for parameter in parameters))

    def parameters(self, cursor):
        parameters = []
        for index, parameter in enumerate(cursor.get_arguments()):
            self.check_marks(parameter)
            use = self.table.use(parameter.type, "parameter")
            if not use:
                self.skip(cursor, f"C# has no '{parameter.type.spelling}'")
                return None
            text = self.text(parameter).partition("=")
            default = uses.constant(text[2].strip(), use) if text[1] else None
            if text[2].strip() == "{}" and self.is_zero_at_first(parameter.type):
                default = f"default({use.cs})"
            is_out = use.by_reference and "Out" in dict(marks_of(parameter))
            name = parameter.spelling or name_in_base(cursor, index) or f"argument{index}"
            declared = [parameter, *parameter_in_bases(cursor, index)]
            may_be_none = uses.is_container(use) and any(re.search(r"= \{\}$", self.text(each)) for each in declared)
            parameters.append(Parameter(name, uses.taken(use), default, is_out=is_out, may_be_none=may_be_none))
        if parameters and "Params" in dict(marks_of(cursor)):
            parameters[-1].takes_rest = True
        names = [parameter.name for parameter in parameters]
        for i, parameter in enumerate(parameters):
            if names.count(names[i]) > 1:  # of a parameter pack
                parameter.name += str(i + 1)
        return parameters

    def is_zero_at_first(self, type_):
        """Whether `{}` is what C# calls the default of a struct."""
        declaration = uses.unreferenced(type_).get_declaration()
        fields = [c for c in declaration.get_children() if c.kind == CursorKind.FIELD_DECL]
        return (declaration.kind in uses.RECORDS and self.table.mark_of(declaration) is not None
                and self.table.kind_of(declaration) == "struct"
                and all(re.fullmatch(r"|0(\.0*)?f?|false", self.text(f).partition("=")[2].strip()) for f in fields))

    def properties(self, type_, getters, setters):
        accessors = {}  # of events
        for cursor in getters:
            arguments = list(cursor.get_arguments())
            if arguments:
                prefix, name = re.match(r"(Set|Add|Remove|)(.*)", cursor.spelling).groups()
                if not prefix or len(arguments) > 1:
                    self.error(cursor, f"{member_name(cursor)} is a property, so it can't take arguments")
                elif prefix == "Set":  # a property that can only be written
                    setters.setdefault(name, []).append(cursor)
                else:
                    listener = self.table.use(arguments[0].type, "parameter")
                    accessors[prefix, name] = self.override(cursor, None, [Parameter("value", listener)])
                    if prefix == "Add":
                        type_.events.append(Event(name, listener, access_of(cursor), f"Add{name}({{}})", f"Remove{name}({{}})",
                                                  is_static(cursor), comment_of(cursor)))
                continue
            if cursor.result_type.get_canonical().kind == TypeKind.VOID:
                self.error(cursor, f"{member_name(cursor)} is a property, so it has to give a value")
                continue
            event = self.table.event(cursor.result_type)
            if event:
                type_.events.append(event_of(cursor, event, cursor.spelling + "()"))
                continue
            use = self.table.use(cursor.result_type, "result")
            if not use:
                self.skip(cursor, f"C# has no '{cursor.result_type.spelling}'")
                continue
            name = re.sub(r"^Get(?=[A-Z])", "", cursor.spelling)
            shown = name if name_of(cursor) == cursor.spelling else name_of(cursor)
            property_ = Property(shown, use, marks_of(cursor), access_of(cursor),
                                 self.make_method(cursor, "get_" + shown, use, []), is_static=is_static(cursor),
                                 comment=comment_of(cursor))
            for setter in setters.get(name, []):
                value = self.table.use(next(setter.get_arguments()).type, "parameter")
                if value and value.cs == use.cs:
                    self.set_with(property_, setter, value)
                    setters[name].remove(setter)
                    break
            type_.properties.append(property_)
        for event in type_.events:
            event.overrides = [accessors.get((prefix, event.name)) for prefix in ("Add", "Remove")]
        for name, left in setters.items():
            for setter in left:
                if "property" not in annotations(setter):
                    self.method(type_, setter)
                    continue
                value = self.table.use(next(setter.get_arguments()).type, "parameter")
                if value:
                    property_ = Property(name, value, marks_of(setter), access_of(setter),
                                         is_static=is_static(setter), comment=comment_of(setter))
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
    """A method has those of what it overrides, too, after its own."""
    notes = [c.spelling for c in cursor.get_children() if c.kind == CursorKind.ANNOTATE_ATTR]
    if cursor.kind == CursorKind.CXX_METHOD and cursor.is_virtual_method():
        for base in uses.overridden(cursor):
            notes += [note for note in annotations(base) if note not in notes]
    return notes


def member_name(cursor):
    return f"'{cursor.semantic_parent.spelling}::{cursor.spelling}'"


def marks_of(cursor):
    return [mark for note in annotations(cursor) if note.startswith("mark:") for mark in uses.marks(note[5:])
            if mark[0] != "name"]


def kind_of_marked(cursor):
    """What a mark stands at, in the words of marks.py."""
    kinds = {CursorKind.NAMESPACE: "class", CursorKind.ENUM_DECL: "enumeration", CursorKind.ENUM_CONSTANT_DECL: "constant",
             CursorKind.CONSTRUCTOR: "constructor", CursorKind.PARM_DECL: "parameter",
             CursorKind.FIELD_DECL: "field", CursorKind.VAR_DECL: "field"}
    return "property" if "property" in annotations(cursor) else kinds.get(cursor.kind, "method")


def with_article(kind):
    return ("an " if kind[0] in "aeiou" else "a ") + kind


def name_of(cursor):
    """What the outside calls a member."""
    note = next((note for note in annotations(cursor) if note.startswith("mark:name(")), "")
    return uses.marks(note[5:])[0][1] if note else cursor.spelling


def is_static(cursor):
    return cursor.kind in (CursorKind.FUNCTION_DECL, CursorKind.VAR_DECL) or cursor.is_static_method()


def event_of(cursor, use, place):
    return Event(cursor.spelling, use, access_of(cursor), place + " += {}", place + " -= {}", is_static(cursor),
                 comment_of(cursor))


def comment_of(cursor):
    """What `///` says before a declaration, or `///<` behind it."""
    found = re.findall(r"^\s*///<? ?(.*?)\s*$", cursor.raw_comment or "", re.MULTILINE)
    end = cursor.extent.end
    if not found and end.file and cursor.kind != CursorKind.NAMESPACE:
        found = re.findall(r"///< (.*)", linecache.getline(end.file.name, end.line))
    return "\n".join(found)


def access_of(cursor):
    return {AccessSpecifier.PRIVATE: "private", AccessSpecifier.PROTECTED: "protected"}.get(
        cursor.access_specifier, "public")


def is_deleted(cursor):
    return cursor.availability == cindex.AvailabilityKind.NOT_AVAILABLE


def parameter_in_bases(cursor, index):
    return (list(method.get_arguments())[index] for method in uses.all_overridden(cursor))


def name_in_base(cursor, index):
    """An override leaves out the names of parameters that it doesn't use."""
    return next(filter(None, (parameter.spelling for parameter in parameter_in_bases(cursor, index))), None)


def forms(parameters, had_form_without):
    """The parameters of all overloads of one function, each with whether it is a former one. A default that C# can't write
    becomes an overload without the parameter. Other defaults did so once: see `Method.is_former`."""
    while True:
        cut = next((i for i in reversed(range(len(parameters))) if parameters[i].default == ""), -1)
        yield [replace(p, default=p.default if i > cut else None) for i, p in enumerate(parameters)], False
        for count in range(len(parameters) - 1, cut, -1):
            if parameters[count].default is not None and had_form_without(parameters[count]):
                yield parameters[:count], True
        if cut < 0:
            return
        parameters = parameters[:cut]


def without_twins(methods):
    """Const and other overloads of one C++ method are one to C#."""
    found = {}
    for method in methods:
        twin = found.get(method.signature())
        if twin is None or (twin.is_const and not method.is_const):
            found[method.signature()] = method
    return list(found.values())
