"""The marks that a header may have, in `REFLECT(...)` of a class or `MARK(...)` of anything else. `tools/typegen` refuses
all others, and those at the wrong thing. Each comes with what it marks, and what its reader does with it."""

KNOWN = {
    # The form that C# sees. `tools/typegen` reads these.
    "name": ("anything", '`name("template")`: the name outside of C++, where C++ can\'t have it'),
    "Params": ("method", "the last parameter, an `Array`, takes any number of arguments"),
    "Extension": ("method", "C# can call the static method as if it were one of its first parameter's"),
    "Method": ("method", "a `SetVolume` that is a method, though there is a property `Volume`; a function outside all "
               "classes that is a method of its first parameter's class"),
    "Generic": ("method", "`Generic(Find)`: the method stands for `Find<T>()`"),
    "Implicit": ("constructor", "the class's constructor is an implicit conversion"),
    "Operator": ("method", "`Operator(==)`: the static method is an operator; `Operator(implicit)`: a conversion"),
    "Out": ("parameter", "the parameter is an `out` one, and 0 when the call begins"),
    "Former": ("method", "C# beside the header replaces the method, or the template's `Find<T>()`; games that were "
               "compiled earlier go on calling this one"),
    "Obsolete": ("method", "the C# compiler warns of its use"),
    "ExcludeFromDoc": ("class or method", "`./nimbra docs` leaves it out"),
    "Flags": ("enumeration", "its members combine; the type table prints and reads them as \"Read, Write\""),

    # What is stored.
    "Stored": ("field or property", "`StoredMembersOf` takes the private field, or the property with a setter, into scenes, "
               "templates and copies"),
    "Unsaved": ("field or property", "`StoredMembersOf` leaves the member out"),
    "LMJsonIgnore": ("field or property", "`LMJson` leaves the member out"),

    # Components. `SceneObject::AddComponent` and the check of stored scenes read these.
    "Single": ("class", "an object has at most one such component"),
    "Requires": ("class", "`Requires(Camera)`: the component brings another one along"),

    # Games as guests. The interpreter reads these; docs/hot-code.md and engine/hot/border/guests/ownership.h explain them.
    "Shared": ("class, field or property", "what a game sets in it is taken back at the game's end"),
    "Sets": ("method", "`Sets(Current)`: the method sets that property, which is taken back likewise"),
    "Layered": ("property", "the host and each game have a value of their own, so that nothing has to be taken back"),
    "Makes": ("method", "the resulting object goes with the game"),
    "Moves": ("method", "the object may begin to survive loads, and then is the game's"),
    "SparesHost": ("method", "nothing happens to objects that the host keeps"),
    "MainThread": ("class", "only the main thread works on it: hot code's calls on another one are left to it, or refused"),
    "AnswersWhenDestroyed": ("class", "the component answers hot code even after its end"),
    "Needed": ("method or property", "hot code that lacks the interface's member gets an error, not a default"),

    # The start-up. `CorlaExecutionOrderUtil` reads these.
    "CorlaExecutionOrder": ("class", "`CorlaExecutionOrder(-5)`: the section's place among the others"),
    "CorlaExecutionRemoveOther": ("class", '`CorlaExecutionRemoveOther("App.Slow")`: the section replaces another'),

    # Nothing in the app reads these. They stand in the type table for editors and other tools.
    "Label": ("field or property", "what designers read beside the field"),
    "EnumName": ("field or property", "the same for an enumeration, with the names of its members"),
    "Menu": ("class", "where an editor's menu offers the class"),
    "HandleNativeMessage": ("method", "the native message that the method handles"),
    "CustomLog": ("class", "the class is a front end of the log"),
}
