"""The marks that a header may have, in `REFLECT(...)` of a class or `MARK(...)` of anything else. `tools/typegen` refuses
all others. Each comes with who reads it, and what that does with it."""

KNOWN = {
    # The form that C# sees. `tools/typegen` reads these.
    "name": '`name("template")`: the name outside of C++, where C++ can\'t have it',
    "Params": "the last parameter, an `Array`, takes any number of arguments",
    "Extension": "C# can call the static method as if it were one of its first parameter's",
    "Method": "a `SetVolume` that is a method, though there is a property `Volume`; a function outside all classes that is a "
              "method of its first parameter's class",
    "Generic": "`Generic(Find)`: the method stands for `Find<T>()`",
    "Implicit": "the class's constructor is an implicit conversion",
    "Operator": "`Operator(==)`: the static method is an operator of its class; `Operator(implicit)`: a conversion",
    "Out": "the parameter is an `out` one, and 0 when the call begins",
    "Former": "C# beside the header replaces the method, or the template's `Find<T>()`; games that were compiled earlier go on "
              "calling this one",
    "Obsolete": "the C# compiler warns of its use",
    "ExcludeFromDoc": "`./nimbra docs` leaves the type out",
    "Flags": "several members of the enumeration combine; the type table prints and reads them as \"Read, Write\"",

    # What is stored.
    "Stored": "`StoredMembersOf` takes the private field, or the property with a setter, into scenes, templates and copies",
    "Unsaved": "`StoredMembersOf` leaves the member out",
    "LMJsonIgnore": "`LMJson` leaves the member out",

    # Components. `SceneObject::AddComponent` and the check of stored scenes read these.
    "Single": "an object has at most one such component",
    "Requires": "`Requires(Camera)`: the component brings another one along",

    # Games as guests. The interpreter reads these; docs/hot-code.md and engine/hot/border/guests/ownership.h explain them.
    "Shared": "what a game sets in the object, or in this member, is taken back at the game's end",
    "Sets": "`Sets(Current)`: the method sets that property, which is taken back likewise",
    "Layered": "the host and each game have a value of their own, so that nothing has to be taken back",
    "Makes": "the resulting object goes with the game",
    "Moves": "the object may begin to survive loads, and then is the game's",
    "SparesHost": "nothing happens to objects that the host keeps",
    "MainThread": "hot code can call the class's members only on the main thread",
    "AnswersWhenDestroyed": "the component answers hot code even after its end",
    "Needed": "hot code that lacks the interface's member gets an error, not a default",

    # The start-up. `CorlaExecutionOrderUtil` reads these.
    "CorlaExecutionOrder": "`CorlaExecutionOrder(-5)`: the section's place among the others",
    "CorlaExecutionRemoveOther": '`CorlaExecutionRemoveOther("App.Slow")`: the section takes the place of another',

    # Nothing in the app reads these. They stand in the type table for editors and other tools.
    "Label": "what designers read beside the field",
    "EnumName": "the same for an enumeration, with the names of its members",
    "Menu": "where an editor's menu offers the class",
    "HandleNativeMessage": "the native message that the method handles",
    "CustomLog": "the class is a front end of the log",
}
