"""How C++ types stand in the table and in C#."""

import ctypes
import re
from dataclasses import dataclass, replace

from clang import cindex
from clang.cindex import AccessSpecifier, CursorKind, TypeKind

from marks import KNOWN

SCALARS = {
    TypeKind.BOOL: ("bool", "bool"), TypeKind.CHAR16: ("char16_t", "char"),
    TypeKind.SCHAR: ("int8_t", "sbyte"), TypeKind.UCHAR: ("uint8_t", "byte"),
    TypeKind.SHORT: ("int16_t", "short"), TypeKind.USHORT: ("uint16_t", "ushort"),
    TypeKind.INT: ("int32_t", "int"), TypeKind.UINT: ("uint32_t", "uint"),
    TypeKind.LONG: ("int64_t", "long"), TypeKind.ULONG: ("uint64_t", "ulong"),
    TypeKind.LONGLONG: ("long long", "long"), TypeKind.ULONGLONG: ("unsigned long long", "ulong"),
    TypeKind.FLOAT: ("float", "float"), TypeKind.DOUBLE: ("double", "double"),
}
VALUES = {
    "Engine::Text": "string", "Engine::Value": "object", "Engine::Decimal": "decimal",
    "Engine::DateTime": "System.DateTime", "Engine::TimeSpan": "System.TimeSpan", "Engine::Enum": "System.Enum",
}
TEXTS = {"std::basic_string_view": "{0}.View()", "std::basic_string": "{0}.String()", "char*": "{0}.CString()"}
REFERENCES = (TypeKind.LVALUEREFERENCE, TypeKind.RVALUEREFERENCE)
RECORDS = (CursorKind.CLASS_DECL, CursorKind.STRUCT_DECL)
FLAGS = {"struct", "class", "interface"}


@dataclass(frozen=True)
class Use:
    """A type where it is used. `cpp` is what a slot of the table holds."""
    cpp: str
    cs: str
    take: str = "{0}"  # from a slot to the argument of a call
    give: str = "{0}"  # from a call's result into a slot
    is_nullable: bool = False
    by_reference: bool = False
    enumeration: object = None


@dataclass
class ClassMark:
    name: str | None
    kind: str | None
    marks: list
    unknown: list


class Table:
    def __init__(self):
        self.containers = set()
        self._marks = {}
        self._kinds = {}

    # Declarations

    def mark_of(self, cursor):
        """What REFLECT() says of a class; None without one."""
        cursor = cursor.get_definition() or cursor
        key = cursor.hash
        if key not in self._marks:
            self._marks[key] = None
            for member in cursor.get_children():
                if member.kind == CursorKind.CXX_METHOD and member.spelling == "ReflectMark":
                    note = next(c.spelling for c in member.get_children() if c.kind == CursorKind.ANNOTATE_ATTR)
                    self._marks[key] = class_mark(note.removeprefix("reflect:"))
        return self._marks[key]

    def knows(self, cursor):
        """Enumerations need no mark, but a name that generated code can write."""
        file = cursor.location.file
        if not cursor.spelling or "(unnamed" in cursor.spelling or not file or file.name.startswith("/usr/"):
            return False
        inner = cursor
        parent = cursor.semantic_parent
        while parent.kind != CursorKind.TRANSLATION_UNIT:
            if parent.kind == CursorKind.NAMESPACE:
                if not parent.spelling or parent.spelling == "Detail":
                    return False
            elif parent.kind not in RECORDS:
                return False
            elif inner.access_specifier != AccessSpecifier.PUBLIC and not self.mark_of(parent):
                return False
            inner = parent
            parent = parent.semantic_parent
        return True

    def kind_of(self, cursor):
        """A class without data that is named like an interface, is one."""
        cursor = cursor.get_definition() or cursor
        mark = self.mark_of(cursor)
        if mark and mark.kind:
            return mark.kind
        if cursor.hash not in self._kinds:
            members = list(cursor.get_children())
            is_interface = (
                re.match(r"I[A-Z]", cursor.spelling) is not None
                and not any(m.kind in (CursorKind.FIELD_DECL, CursorKind.CONSTRUCTOR) for m in members)
                and any(m.kind in (CursorKind.CXX_METHOD, CursorKind.DESTRUCTOR) and m.is_virtual_method()
                        or m.kind == CursorKind.CXX_BASE_SPECIFIER for m in members)
                and all(self.kind_of(base) == "interface" for base in self.marked_bases(cursor.type)))
            self._kinds[cursor.hash] = "interface" if is_interface else "class"
        return self._kinds[cursor.hash]

    def bases(self, type_, declaration=None):
        """The direct public bases of a class as pairs: its declaration, and the cursor that shows its members."""
        scope = members_of(declaration or type_.get_declaration())
        names = [c.spelling for c in scope.get_children() if c.kind == CursorKind.TEMPLATE_TYPE_PARAMETER]
        arguments = dict(zip(names, template_arguments(type_)))
        for base in scope.get_children():
            if base.kind != CursorKind.CXX_BASE_SPECIFIER or base.access_specifier != AccessSpecifier.PUBLIC:
                continue
            base_type = arguments.get(base.type.spelling, base.type).get_canonical()
            declaration = base_type.get_declaration()
            if declaration.kind == CursorKind.NO_DECL_FOUND:
                continue
            yield declaration, members_of(declaration)

    def marked_bases(self, type_, declaration=None):
        """Unmarked classes in between are looked through. A template that is the base of another has no type of its own."""
        for base, _ in self.bases(type_, declaration):
            if self.mark_of(base):
                yield base.get_definition() or base
            elif base.type != type_:  # `Task<T>` derives from `Task<void>`
                yield from self.marked_bases(base.type, base)

    def template_bases(self, type_, declaration=None):
        """The bases that are templates of ours."""
        for base, scope in self.bases(type_, declaration):
            if self.mark_of(base):
                continue
            if scope.kind == CursorKind.CLASS_TEMPLATE and not cpp_path(base).startswith("std::"):
                yield scope
            yield from self.template_bases(base.type, base)

    def derives_from_object(self, cursor):
        if cpp_path(cursor) == "Engine::Object":
            return True
        return any(self.derives_from_object(base) for base in self.marked_bases(cursor.type))

    def full_name(self, cursor):
        mark = self.mark_of(cursor) if cursor.kind in RECORDS else None
        if mark and mark.name:
            return mark.name
        parent = cursor.semantic_parent
        if parent.kind == CursorKind.TRANSLATION_UNIT:
            return cursor.spelling
        is_class = parent.kind != CursorKind.NAMESPACE or is_static_class(parent)
        return self.full_name(parent) + ("+" if is_class else ".") + cursor.spelling

    def cs_name(self, cursor):
        return "global::" + self.full_name(cursor).replace("+", ".")

    # Uses

    def event(self, type_):
        """The delegate type of an Event<...>, or None."""
        declaration = unreferenced(type_).get_declaration()
        if cpp_path(declaration) != "Engine::Event":
            return None
        items = [self.use(argument) for argument in pack_arguments(unreferenced(type_))]
        return self.delegate(None, items) if all(items) else None

    def use(self, type_, role="item"):
        """None for what the table can't hold."""
        canonical = type_.get_canonical()
        plain = unreferenced(canonical)
        is_mutable = canonical.kind == TypeKind.LVALUEREFERENCE and not plain.is_const_qualified()
        declaration = plain.get_declaration()
        path = cpp_path(declaration)

        if plain.kind == TypeKind.POINTER or path == "Engine::TypeInfo":
            return self.pointer(plain, role)
        if path in TEXTS:
            return self.text(plain) if role != "item" and not is_mutable else None
        if declaration.kind in RECORDS and self.mark_of(declaration) and self.kind_of(declaration) != "struct":
            if not declaration.get_definition():
                return None
            return self.instance(declaration, canonical, role)
        use = self.stored(plain, declaration, path)
        if use and role == "parameter" and is_mutable:
            use = replace(use, by_reference=True)
        elif use and canonical.kind == TypeKind.RVALUEREFERENCE:
            use = replace(use, take="std::move({0})")
        return use

    def text(self, type_):
        """C++'s own texts, where they are only passed or never change."""
        plain = unreferenced(type_)
        is_pointer = plain.kind == TypeKind.POINTER and plain.get_pointee().kind in (TypeKind.CHAR_S, TypeKind.CHAR_U)
        take = TEXTS.get("char*" if is_pointer else cpp_path(plain.get_declaration()))
        return take and Use("Engine::Text", "string", take, is_nullable=True)

    def pointer(self, plain, role):
        target = plain.get_pointee() if plain.kind == TypeKind.POINTER else plain
        declaration = target.get_declaration()
        if target.kind in (TypeKind.CHAR_S, TypeKind.CHAR_U):
            return self.text(plain) if role != "item" else None
        if cpp_path(declaration) == "Engine::TypeInfo":
            is_pointer = plain.kind == TypeKind.POINTER
            return Use("const Engine::TypeInfo*", "global::System.Type", "{0}" if is_pointer else "Target({0})",
                       "{0}" if is_pointer else "&{0}", is_nullable=True)
        if role != "item" and declaration.kind in RECORDS and declaration.get_definition() and self.mark_of(declaration):
            if self.derives_from_object(declaration):
                return Use(f"Engine::Ref<{cpp_path(declaration)}>", self.cs_name(declaration), "{0}.Get()",
                           is_nullable=True)
        return None

    def instance(self, declaration, canonical, role):
        """An object itself, or a reference to it: C# only knows the reference."""
        cpp, cs = cpp_path(declaration), self.cs_name(declaration)
        if role == "item":
            return Use(cpp, cs)
        if self.derives_from_object(declaration):
            return Use(f"Engine::Ref<{cpp}>", cs, "*{0}", "&{0}") if canonical.kind in REFERENCES else None
        return Use(f"std::shared_ptr<{cpp}>", cs, "Target({0})", f"Share<{cpp}>({{0}})")

    def stored(self, plain, declaration, path):
        if plain.kind in SCALARS:
            cpp, cs = SCALARS[plain.kind]
            return Use(cpp, cs)
        if plain.kind == TypeKind.ENUM:
            return Use(path, self.cs_name(declaration), enumeration=declaration) if self.knows(declaration) else None
        if path in VALUES:
            return Use(path, VALUES[path], is_nullable=VALUES[path] in ("string", "object", "System.Enum"))
        if declaration.kind not in RECORDS:
            return None
        if self.mark_of(declaration):
            return Use(path, self.cs_name(declaration))
        return self.generic(plain, path)

    def generic(self, plain, path):
        arguments = template_arguments(plain)
        if path in ("std::shared_ptr", "Engine::Ref"):
            target = self.use(arguments[0])
            if not target or arguments[0].kind == TypeKind.VOID:
                return None
            if target.is_nullable or (target.cs in dict(SCALARS.values()).values()):
                return None
            const = "const " if arguments[0].is_const_qualified() else ""
            return Use(f"{path}<{const}{target.cpp}>", target.cs, is_nullable=True)
        if path in ("Engine::Array", "std::vector"):
            item = self.use(arguments[0])
            if not item or (path == "std::vector" and item.cpp == "bool"):
                return None
            cs = item.cs + "[]" if path == "Engine::Array" else f"global::System.Collections.Generic.List<{item.cs}>"
            return self.container(f"{path}<{item.cpp}>", cs, path == "Engine::Array")
        if path == "Engine::Dictionary":
            items = [self.use(argument) for argument in arguments[:2]]
            if not all(items) or "std::hash" not in arguments[2].spelling:
                return None
            return self.container(f"{path}<{items[0].cpp}, {items[1].cpp}>",
                                  f"global::System.Collections.Generic.Dictionary<{items[0].cs}, {items[1].cs}>", False)
        if path == "std::optional":
            item = self.use(arguments[0])
            if not item or item.is_nullable or not self.is_value(arguments[0]):
                return None
            return Use(f"std::optional<{item.cpp}>", item.cs + "?", is_nullable=True)
        if path == "Engine::Task":
            if arguments[0].kind == TypeKind.VOID:
                return Use("Engine::Task<void>", "global::System.Threading.Tasks.Task", is_nullable=True)
            item = self.use(arguments[0])
            return item and Use(f"Engine::Task<{item.cpp}>", f"global::System.Threading.Tasks.Task<{item.cs}>",
                                is_nullable=True)
        if path == "Engine::Delegate":
            return self.function(arguments[0])
        return None

    def is_value(self, type_):
        declaration = type_.get_canonical().get_declaration()
        return declaration.kind not in RECORDS or cpp_path(declaration) in VALUES or (
            self.mark_of(declaration) is not None and self.kind_of(declaration) == "struct")

    def container(self, cpp, cs, is_nullable):
        self.containers.add(cpp)
        return Use(cpp, cs, is_nullable=is_nullable)

    def function(self, signature):
        arguments = []
        for argument in signature.argument_types():
            use = self.use(argument)
            if not use or (argument.get_canonical().kind == TypeKind.LVALUEREFERENCE
                           and not unreferenced(argument.get_canonical()).is_const_qualified()):
                return None
            arguments.append(replace(use, cpp=with_reference(use.cpp, argument.get_canonical())))
        result = None
        if signature.get_result().kind != TypeKind.VOID:
            result = self.use(signature.get_result())
            if not result:
                return None
        return self.delegate(result, arguments)

    def delegate(self, result, arguments):
        names = [argument.cs for argument in arguments] + ([result.cs] if result else [])
        cs = "global::System." + ("Func" if result else "Action") + (f"<{', '.join(names)}>" if names else "")
        cpp = f"Engine::Delegate<{result.cpp if result else 'void'}({', '.join(a.cpp for a in arguments)})>"
        return Use(cpp, cs, is_nullable=True)


def is_container(use):
    return use.cpp.startswith(("std::vector<", "Engine::Dictionary<"))


def taken(use):
    """What C# may pass as a parameter: the host copies a list, so any sequence will do."""
    if not use.cpp.startswith("std::vector<") or use.by_reference:
        return use
    return replace(use, cs=use.cs.replace("Generic.List<", "Generic.IEnumerable<", 1))


def with_reference(cpp, canonical):
    if canonical.kind == TypeKind.RVALUEREFERENCE:
        return cpp + "&&"
    return f"const {cpp}&" if canonical.kind == TypeKind.LVALUEREFERENCE else cpp


def members_of(declaration):
    """An instance of a template shows its members only there."""
    declaration = declaration.get_definition() or declaration
    template = cindex.conf.lib.clang_getSpecializedCursorTemplate(declaration)
    return (template.get_definition() or template) if template else declaration


def template_arguments(type_):
    return [type_.get_template_argument_type(i) for i in range(type_.get_num_template_arguments())]


def pack_arguments(type_):
    return [a for a in template_arguments(type_) if a.kind != TypeKind.INVALID]


def pointed_at(type_):
    """The class that a parameter leads to."""
    declaration = unreferenced(type_).get_declaration()
    if cpp_path(declaration) in ("std::shared_ptr", "Engine::Ref"):
        return template_arguments(unreferenced(type_))[0].get_declaration()
    return declaration


def is_static_class(cursor):
    """Whether a namespace is marked STATIC_CLASS."""
    return cursor.kind == CursorKind.NAMESPACE and any(
        c.kind == CursorKind.ANNOTATE_ATTR and c.spelling == "static class" for c in cursor.get_children())


def unreferenced(type_):
    type_ = type_.get_canonical()
    return type_.get_pointee() if type_.kind in REFERENCES else type_


def overridden(cursor):
    """The methods that a method overrides; the Python module has no call for it."""
    library = cindex.conf.lib
    first, count = ctypes.POINTER(cindex.Cursor)(), ctypes.c_uint()
    library.clang_getOverriddenCursors(cursor, ctypes.byref(first), ctypes.byref(count))
    found = []
    for i in range(count.value):
        copy = cindex.Cursor.from_buffer_copy(first[i])
        copy._tu = cursor._tu
        found.append(copy)
    if count.value:
        library.clang_disposeOverriddenCursors(first)
    return found


def all_overridden(cursor):
    """Those, too, that these override in turn."""
    for method in overridden(cursor) if cursor.kind == CursorKind.CXX_METHOD else []:
        yield method
        yield from all_overridden(method)


def named(using):
    """What a using-declaration in a class stands for, template arguments filled in."""
    library = cindex.conf.lib
    for child in using.get_children():
        if child.kind == CursorKind.OVERLOADED_DECL_REF:
            for i in range(library.clang_getNumOverloadedDecls(child)):
                yield library.clang_getOverloadedDecl(child, i)


def cpp_path(cursor):
    """ "Engine::Text"; "::Animal" and "::App::Main::SubApp" for what stands elsewhere, since the engine has an `App`, too."""
    names, outermost = [], cursor
    while cursor and cursor.kind not in (CursorKind.TRANSLATION_UNIT, CursorKind.NO_DECL_FOUND):
        if cursor.spelling and not (cursor.kind == CursorKind.NAMESPACE and cursor.spelling.startswith("__")):
            names.append(cursor.spelling)
        outermost = cursor
        cursor = cursor.semantic_parent
    if names and (outermost.kind != CursorKind.NAMESPACE or outermost.spelling not in ("Engine", "std")):
        names.append("")
    return "::".join(reversed(names))


def generic_result(template, otherwise):
    """What `T` stands for in a template's result, as C# puts it."""
    if re.fullmatch(r"T|(\w+::)*(Ref|shared_ptr)<T>", template):
        return "T"
    if "vector<" in template:
        return "global::System.Collections.Generic.List<T>"
    if "Dictionary<" in template:
        return "global::System.Collections.Generic.Dictionary<string, T>"
    return "T[]" if "Array<T>" in template else otherwise


def split(text):
    """At the commas that stand outside parentheses and quotes."""
    parts, depth, quoted, start = [], 0, False, 0
    for i, character in enumerate(text):
        if character == '"' and text[i - 1:i] != "\\":
            quoted = not quoted
        elif not quoted:
            depth += (character in "([{") - (character in ")]}")
            if character == "," and depth == 0:
                parts.append(text[start:i].strip())
                start = i + 1
    parts.append(text[start:].strip())
    return [part for part in parts if part]


def marks(text):
    """Pairs of a mark's name and its arguments, texts without their quotes."""
    found = []
    for part in split(text):
        name, _, arguments = part.partition("(")
        arguments = re.sub(r'"\s+"', "", arguments.removesuffix(")"))
        found.append((name.strip(), ", ".join(re.sub(r"\\(.)", r"\1", a[1:-1]) if a[:1] == '"' else a
                                              for a in split(arguments))))
    return found


def class_mark(text):
    mark = ClassMark(None, None, [], [])
    for name, arguments in marks(text):
        if name == "name":
            mark.name = arguments
        elif name in FLAGS:
            mark.kind = name
        elif name in KNOWN:
            mark.marks.append((name, arguments))
        else:
            mark.unknown.append(name)
    return mark


class Evaluation(ctypes.c_void_p):
    """What the compiler works out for an initialiser; the Python module has no calls for it."""
    INTEGER, REAL = 1, 2

    @classmethod
    def of(cls, cursor):
        evaluate = cindex.conf.lib.clang_Cursor_Evaluate
        evaluate.argtypes, evaluate.restype = [cindex.Cursor], cls
        return evaluate(cursor)

    def ask(self, what, type_):
        function = getattr(cindex.conf.lib, "clang_EvalResult_" + what)
        function.argtypes, function.restype = [Evaluation], type_
        return function(self)


def value_of(cursor, use):
    """The value of a constant as C# writes it; "" for those that C# can only have as read-only fields."""
    if use.cs == "string":
        literals = [t.spelling for c in cursor.walk_preorder() if c.kind == CursorKind.STRING_LITERAL
                    for t in c.get_tokens()]
        simple = all(re.fullmatch(r'"([^"\\]|\\[\\"nrt])*"', literal) for literal in literals)
        return '"' + "".join(literal[1:-1] for literal in literals) + '"' if literals and simple else ""
    if use.cs not in dict(SCALARS.values()).values() and not use.enumeration:
        return ""
    found = Evaluation.of(cursor)
    if not found:
        return ""
    kind = found.ask("getKind", ctypes.c_int)
    if kind == Evaluation.REAL:
        number = repr(found.ask("getAsDouble", ctypes.c_double))
        return "" if number in ("inf", "-inf", "nan") else number + ("f" if use.cs == "float" else "")
    if kind != Evaluation.INTEGER:
        return ""
    is_unsigned = found.ask("isUnsignedInt", ctypes.c_uint)
    number = found.ask("getAsUnsigned" if is_unsigned else "getAsLongLong",
                       ctypes.c_ulonglong if is_unsigned else ctypes.c_longlong)
    if use.cs == "bool":
        return "true" if number else "false"
    return f"({use.cs}){number}" if use.enumeration or use.cs == "char" else str(number)


def constant(text, use):
    """A default value as C# writes it; "" when it can't."""
    if text in ("nullptr", "{}") and (use.is_nullable or is_container(use)):
        return "null"
    if text in ("true", "false") and use.cs == "bool":
        return text
    if re.fullmatch(r'"[^"\\]*"', text) and use.cs == "string":
        return text
    number = re.fullmatch(r"(-?[0-9.]+(?:e-?\d+)?)[fF]?", text.replace("'", ""))
    if number and use.cs in ("sbyte", "byte", "short", "ushort", "int", "uint", "long", "ulong", "float", "double"):
        digits = number[1] + "0" if number[1].endswith(".") else number[1]
        return digits + ("f" if use.cs == "float" else "")
    if use.enumeration and re.fullmatch(r"[\w:]+", text):
        name = text.split("::")[-1]
        if any(c.spelling == name for c in use.enumeration.get_children()):
            return f"{use.cs}.{name}"
    return ""
