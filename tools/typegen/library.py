"""What headers.py makes of a library's headers, and the other two write out."""

from dataclasses import dataclass, field

import uses


@dataclass
class Parameter:
    name: str
    use: uses.Use
    default: str | None = None  # as C# writes it; None: the parameter must be given
    takes_rest: bool = False  # `params`
    is_out: bool = False
    may_be_none: bool = False  # a list or dictionary for which C# may pass null


@dataclass
class Override:
    """What C++ writes to override a method."""
    name: str
    result: str
    parameters: tuple  # of their types
    is_const: bool
    can_throw: bool
    gives: uses.Use | None
    takes: tuple  # of uses
    entry: str = ""  # its entry in the table


@dataclass
class Method:
    name: str
    result: uses.Use | None
    parameters: list
    marks: list
    access: str  # "public", "protected" or "private"; "internal" for C# beside the header
    call: str = ""  # how C++ names it; of an operator, the expression where C++ has no such operator
    function: str = ""  # the start of the call, where C++ has a function instead of a method
    is_static: bool = False
    is_virtual: bool = False
    is_abstract: bool = False
    interface: str = ""  # that declares it; an abstract one in a class is one that the class leaves to its heirs
    is_const: bool = False
    overrides: bool = False  # a method of a base class, not only of an interface
    operator: str = ""  # "+", "[]" for an indexer, "implicit" or "explicit" for a conversion
    # Which parameter takes the type of `Name<T>()`, the name, what that gives, and whether it is a former one.
    generic: "tuple | None" = None
    is_former: bool = False  # left out of the reference, and called by games that were compiled earlier
    comment: str = ""  # what `///` says in the header; so in all of these
    override: "Override | None" = None  # of a virtual method

    def signature(self):
        return self.name, tuple((p.use.cs, p.use.by_reference) for p in self.parameters)


@dataclass
class Field:
    cpp: str
    name: str
    use: uses.Use
    marks: list
    access: str
    is_static: bool = False
    is_read_only: bool = False
    is_constant: bool = False
    constant: str = ""  # its value as C# writes it, where C# can have it as a constant
    comment: str = ""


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
    is_constant: bool = False
    comment: str = ""

    @property
    def cpp(self):
        return self.data


@dataclass
class Event:
    name: str
    use: uses.Use
    access: str
    add: str  # how C++ puts a listener in and takes it out, with {} for the listener
    remove: str
    is_static: bool = False
    comment: str = ""
    overrides: list = field(default_factory=list)  # of the two accessors of an interface's event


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
    members: list = field(default_factory=list)  # of an enumeration: (name, value, comment)
    underlying: uses.Use | None = None
    can_be_made: bool = True  # neither abstract nor with a hidden destructor
    overrides: dict = field(default_factory=dict)  # of an interface: all that an implementation has, by their signatures
    functions: str = ""  # the C++ namespace whose functions these are, for a static class
    comment: str = ""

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
