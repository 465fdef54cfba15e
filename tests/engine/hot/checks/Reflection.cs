using System;
using System.Collections.Generic;
using System.ComponentModel;
using System.Diagnostics;
using System.Globalization;
using System.Linq;
using System.Reflection;
using System.Runtime.Serialization;
using Zoo;
using static System.Reflection.BindingFlags;

[assembly: AssemblyTitle("zoo")]

namespace Zoo {
  enum Diet : short { Plants, Meat }

  [AttributeUsage(AttributeTargets.All, AllowMultiple = true)]
  class TagAttribute : Attribute {
    public TagAttribute(string text, params object[] more) { All = new object[] { text }.Concat(more).ToArray(); }
    public object[] All;
    public Diet Diet;
    public double[] Weights { get; set; }
  }

  [AttributeUsage(AttributeTargets.All, Inherited = false)]
  class OwnAttribute : Attribute {}

  [Tag("animal"), Own, Description("any"), Serializable]
  abstract class Animal {
    public const Diet Usual = Diet.Meat;
    public static int Count = 3;
    public long Legs;
    [NonSerialized] protected string home = "wild";
    int _age = 2;

    public virtual string Name { get; private set; }
    public event Action Fed;
    [Tag("feed")] public virtual int Feed(int grams) { Fed?.Invoke(); return grams + _age; }
  }

  [Tag("cät", 1, 'c', Diet.Meat, typeof(List<Cat>), null, new[] { 2L }, Diet = Diet.Meat, Weights = new[] { 1.5 })]
  [Description("cat")]
  class Cat : Animal {
    public struct Paw { public byte Claws; public void Grow() => Claws++; }
    public int? Lives;

    public Cat() {}
    public Cat(long legs) { Legs = legs; }
    public Cat(object anything) { Legs = -1; }
    Cat(string name, int lives) { throw new FormatException(name); }

    public string this[int index] => "item " + index;
    public override int Feed(int grams) => base.Feed(grams) * 10;
    public static string Swap<T>(ref T a, ref T b, Diet diet = Diet.Meat) { T c = a; a = b; b = c; return "" + diet; }
  }
}

static class Reflection {
  static IEnumerable<string> Names(IEnumerable<MemberInfo> members) => members.Select(member => member.Name);

  public static void NamesOfTypes() {
    Type paw = typeof(Cat.Paw), table = typeof(Dictionary<string, Cat[,]>);
    Check.Items(
        "Paw, Zoo.Cat+Paw, Zoo, Zoo.Cat", new object[] { paw.Name, paw.FullName, paw.Namespace, paw.DeclaringType });
    Check.Equal("System.Collections.Generic.Dictionary`2[System.String,Zoo.Cat[,]]", table.ToString());
    Check.Items("Dictionary`2, Cat[,], Int32&", Names(new[] { table, typeof(Cat[,]), typeof(int).MakeByRefType() }));
    Check.Equal("System.Collections.Generic.List`1[T]", typeof(List<>).ToString());
    Check.Equal(null, typeof(Reflection).Namespace);
    foreach (Type type in new[] { paw, table, typeof(int?[][]), typeof(List<>) }) Check.Equal(
        type, Type.GetType(type.FullName));
    Check.True(Type.GetType("zoo.cat") == null && Type.GetType("zoo.cat", false, true) == typeof(Cat));
    Check.Throws<TypeLoadException>(() => Type.GetType("Zoo.Cat[", true));
  }

  public static void KindsOfTypes() {
    Check.True(typeof(Cat).IsSubclassOf(typeof(Animal)) && typeof(Animal).IsAbstract && !typeof(Cat).IsPublic);
    Check.True(typeof(Diet).IsEnum && typeof(Diet).IsValueType && !typeof(Enum).IsValueType &&
        !typeof(decimal).IsPrimitive);
    Check.True(typeof(IList<>).IsInterface && typeof(KeyValuePair<,>).IsValueType &&
        typeof(int[]).BaseType == typeof(Array));
    Check.Equal(typeof(List<Cat>), typeof(List<int>).GetGenericTypeDefinition().MakeGenericType(typeof(Cat)));
    Check.True(typeof(List<Cat>).GetInterfaces().Contains(typeof(IEnumerable<Cat>)));
    Check.Equal(typeof(int), Nullable.GetUnderlyingType(typeof(int?)));
    Check.Items("Int16, String, Object, Decimal",
                new[] { typeof(Diet), typeof(string), typeof(Cat), typeof(decimal) }.Select(Type.GetTypeCode));
    Check.Items(
        "Cat", Names(Assembly.GetExecutingAssembly().GetTypes().Where(type => type.BaseType == typeof(Animal))));
    Check.Throws<ArgumentException>(() => typeof(List<>).MakeGenericType(typeof(void)));
  }

  public static void FlagsChooseTheMembers() {
    Type cat = typeof(Cat);
    Check.Items("Lives, Legs", Names(cat.GetFields()));
    Check.Items("Usual, Count", Names(cat.GetFields(Public | Static | FlattenHierarchy)));
    Check.Items("home", Names(cat.GetFields(NonPublic | Instance)));
    Check.Items("", Names(cat.GetFields(Public)));
    Check.Items("Item, Name", Names(cat.GetProperties()));
    Check.Items("get_Item, Feed, Swap", Names(cat.GetMethods(Public | Static | Instance | DeclaredOnly)));
    Check.Equal(1, cat.GetMethods().Count(method => method.Name == "Feed"));
    Check.Equal(
        typeof(Animal), cat.GetMethod("feed", Public | Instance | IgnoreCase).GetBaseDefinition().DeclaringType);
    Check.Equal("Int32 Feed(Int32)", cat.GetMethod("Feed").ToString());
    Check.Items("Paw", Names(cat.GetNestedTypes()));
    Check.Equal(3, cat.GetConstructors().Length);
    Check.Throws<AmbiguousMatchException>(() => typeof(Math).GetMethod("Abs"));
  }

  public static void FieldsAndProperties() {
    var cat = new Cat();
    typeof(Cat).GetField("Legs").SetValue(cat, 4);
    typeof(Cat).GetField("Lives").SetValue(cat, 9);
    typeof(Animal).GetField("_age", NonPublic | Instance).SetValue(cat, null);
    typeof(Animal).GetProperty("Name").SetValue(cat, "Tom");
    Check.Items("4, 9, 10, Tom", new object[] { cat.Legs, cat.Lives, cat.Feed(1), cat.Name });
    Check.Equal("item 2", typeof(Cat).GetProperty("Item").GetValue(cat, new object[] { 2 }));
    Check.Items("Meat, 3", typeof(Animal).GetFields(Public | Static).Select(field => field.GetValue(null)));
    object paw = new Cat.Paw();
    paw.GetType().GetField("Claws").SetValue(paw, (byte)4);
    paw.GetType().GetMethod("Grow").Invoke(paw, null);
    Check.Equal(5, ((Cat.Paw)paw).Claws);
    Check.Throws<ArgumentException>(() => typeof(Cat).GetField("Legs").SetValue(cat, 1.5));
    Check.Throws<ArgumentException>(() => typeof(Cat).GetField("Legs").GetValue("cat"));
    Check.Throws<TargetException>(() => typeof(Cat).GetField("Legs").GetValue(null));
  }

  public static void Calls() {
    var cat = new Cat();
    int fed = 0;
    typeof(Cat).GetEvent("Fed").AddEventHandler(cat, new Action(() => fed++));
    Check.Equal(70, typeof(Animal).GetMethod("Feed").Invoke(cat, new object[] { (short)5 }));
    Check.Equal(1, fed);
    MethodInfo swap = typeof(Cat).GetMethod("Swap");
    object[] arguments = { 1.5, 2.5, Type.Missing };
    Check.Equal("Meat", swap.MakeGenericMethod(typeof(double)).Invoke(null, arguments));
    Check.Items("2.5, 1.5", arguments.Take(2));
    Check.Throws<InvalidOperationException>(() => swap.Invoke(null, arguments));
    Check.Throws<TargetException>(() => typeof(Animal).GetMethod("Feed").Invoke("cat", new object[] { 1 }));
    Check.Equal("bc", typeof(string).GetMethod("Substring", new[] { typeof(int) }).Invoke("abc", new object[] { 1 }));
  }

  static T New<T>() where T : new() => new T();

  public static void Making() {
    Check.True(New<Cat>() != New<Cat>() && New<Cat>().Feed(0) == 20 && New<int?>() == null &&
        New<Cat.Paw>().Claws == 0);
    Check.Equal(3, ((Cat)Activator.CreateInstance(typeof(Cat), 3L)).Legs);
    Check.Equal(-1, ((Cat)Activator.CreateInstance(typeof(Cat), "three")).Legs);
    Check.Equal(Diet.Plants, Activator.CreateInstance(typeof(Diet)));
    Check.Equal("Tom", Check.Throws<TargetInvocationException>(
        () => typeof(
            Cat).GetConstructors(NonPublic | Instance)[0].Invoke(new object[] { "Tom", 1 })).InnerException.Message);
    Check.Throws<MissingMethodException>(() => Activator.CreateInstance(typeof(Animal)));
    Check.Throws<MissingMethodException>(() => Activator.CreateInstance(typeof(Cat), "Tom", 1));
  }

  public static void Attributes() {
    TagAttribute tag = typeof(Cat).GetCustomAttribute<TagAttribute>(false);
    Check.Items("cät, 1, c, Meat, System.Collections.Generic.List`1[Zoo.Cat], , System.Int64[]", tag.All);
    Check.True(tag.Diet == Diet.Meat && tag.Weights[0] == 1.5);
    var tags = (TagAttribute[])typeof(Cat).GetCustomAttributes(typeof(TagAttribute), true);
    Check.Items("cät, animal", tags.Select(one => one.All[0]));
    Check.Equal("cat", typeof(Cat).GetCustomAttribute<DescriptionAttribute>().Description);
    Check.True(typeof(Animal).IsDefined(typeof(OwnAttribute)) && !typeof(Cat).IsDefined(typeof(OwnAttribute)));
    Check.Equal("feed", typeof(Cat).GetMethod("Feed").GetCustomAttribute<TagAttribute>().All[0]);
    Check.True(typeof(Animal).IsDefined(typeof(SerializableAttribute)) &&
        !typeof(Cat).IsDefined(typeof(SerializableAttribute)));
    Check.True(typeof(Cat).GetField("home", NonPublic | Instance).IsNotSerialized &&
        !typeof(Cat).GetField("Legs").IsNotSerialized);
  }

  public static void MakingByListsAndWithoutConstructors() {
    Check.Items("a, 1, b", ((TagAttribute)Activator.CreateInstance(typeof(TagAttribute), "a", 1, "b")).All);
    Check.Throws<MissingMethodException>(() => Activator.CreateInstance(typeof(TagAttribute), 1, 1, 1));
    Check.True(((TagAttribute)FormatterServices.GetUninitializedObject(typeof(TagAttribute))).All == null);
    Check.Throws<NotSupportedException>(() => FormatterServices.GetUninitializedObject(typeof(List<int>)));
  }

  public static void AttributesAreEqualByTheirFields() {
    Check.Equal(new TagAttribute("a", 1), new TagAttribute("a", 1));
    Check.True(!new TagAttribute("a", 1).Equals(new TagAttribute("a", 2)));
    Check.True(!new DescriptionAttribute("a").Equals(new DescriptionAttribute("b")));
  }

  public static void OpenTypesHaveTheirAncestry() {
    Check.True(typeof(System.Collections.IList).IsAssignableFrom(typeof(List<>)));
    Check.True(typeof(ValueType).IsAssignableFrom(typeof(Nullable<>)));
    Type[] parameters = typeof(Func<,>).GetGenericArguments();
    Check.True(!parameters[0].IsAssignableFrom(parameters[1]));
  }

  static string Caller() => new StackFrame(1).GetMethod().Name;
  static void Stumble() => new List<int>().RemoveAt(0);

  // These are small enough to be inlined.
  public static void FramesKnowTheirMethods() {
    Check.Equal("FramesKnowTheirMethods", MethodBase.GetCurrentMethod().Name);
    Check.Equal("FramesKnowTheirMethods", Caller());
    Exception error = Check.Throws<ArgumentOutOfRangeException>(Stumble);
    Check.Equal("Stumble", error.TargetSite.Name);
    Check.Items("Stumble, Throws, FramesKnowTheirMethods",
                new StackTrace(error).GetFrames().Select(frame => frame.GetMethod().Name));
    Check.Equal(0, new StackTrace(new Exception()).FrameCount);
  }

  public static void TheLibraryStaysClosed() {
    const BindingFlags Hidden = NonPublic | Instance | Static;
    Type[] types = { typeof(string), typeof(List<int>), typeof(Action), typeof(Type), typeof(RuntimeTypeHandle) };
    foreach (Type type in types) Check.Items("", Names(type.GetMembers(Hidden)));
    Check.True(Type.GetType("System.Reflection.Calls") == null);
    Check.Items("", Names(typeof(int).GetType().GetMembers(Hidden | Public | DeclaredOnly)));
    Check.Throws<FieldAccessException>(() => typeof(string).GetField("Empty").SetValue(null, "x"));
    Check.Throws<MissingMethodException>(() => Activator.CreateInstance(typeof(string), true));
    Check.Throws<TargetInvocationException>(
        () => typeof(Action).GetConstructors()[0].Invoke(new object[] { null, (IntPtr)8 }));
  }

  [Serializable]
  class Lost : Exception {
    public Lost(Exception inner) : base("lost", inner) {}
    public Lost(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public static void ExceptionsTellTheirStory() {
    var lost = new Lost(new FormatException("why"));
    Check.Equal("Reflection+Lost: lost ---> System.FormatException: why\n   --- End of inner exception stack trace ---",
                lost.ToString());
    Check.True(lost.Data.Count == 0 && lost.GetBaseException() is FormatException);
    Check.Throws<Lost>(() => throw lost);
    Check.True(((string)lost.Data["StackTrace"]).Contains("ExceptionsTellTheirStory"));
    var info = new SerializationInfo(typeof(Lost), new FormatterConverter());
    lost.GetObjectData(info, default(StreamingContext));
    Check.Equal(lost.ToString(), new Lost(info, default(StreamingContext)).ToString());
  }

  public static void LazyValuesAreMadeOnce() {
    int runs = 0;
    Lazy<int> good = new Lazy<int>(() => ++runs), bad = new Lazy<int>(() => ++runs / (runs - runs));
    Check.True(!good.IsValueCreated && good.Value + good.Value == 2);
    for (int i = 0; i < 2; i++) Check.Throws<DivideByZeroException>(() => runs += bad.Value);
    Check.Equal(2, runs);
  }

  class Shown {
    protected internal int Either = 1;
    private protected int Both = 1;
    public virtual void Start(System.Diagnostics.ProcessStartInfo how) {}
    public virtual void Go([Description("how far")] int x) {}
  }
  class Starter : Shown {
    public override void Start(System.Diagnostics.ProcessStartInfo how) {}
    public void Good() {}
  }

  public static void AMissingTypeHidesNoOtherMethods() {
    Check.Items("Start, Good, Go", typeof(Starter).GetMethods().Select(method => method.Name).Take(3));
    Check.Equal("Go", typeof(Starter).GetMethod("Go", new[] { typeof(int) }).Name);
  }

  public static void WhatLibrariesAskFor() {
    const BindingFlags hidden = BindingFlags.Instance | BindingFlags.NonPublic;
    Check.True(typeof(Shown).GetField("Either", hidden).IsFamilyOrAssembly);
    Check.True(typeof(Shown).GetField("Both", hidden).IsFamilyAndAssembly);
    ParameterInfo parameter = typeof(Shown).GetMethod("Go").GetParameters()[0];
    Check.Equal(1, Attribute.GetCustomAttributes(parameter, typeof(DescriptionAttribute), true).Length);
    Check.True((object)parameter as Module == null && !(null != (Module)null));
    Check.True(Assembly.LoadWithPartialName("mscorlib") == typeof(int).Assembly);
    Check.True(typeof(int).AssemblyQualifiedName.StartsWith("System.Int32, mscorlib, Version="));
    Check.True(Type.GetType(typeof(Dictionary<int, string[]>).FullName) == typeof(Dictionary<int, string[]>));
    Check.Equal(1, typeof(Dictionary<,>).GetGenericArguments()[1].GenericParameterPosition);
    MethodInfo method = typeof(Shown).GetMethod("Go");
    Check.True(MethodBase.GetMethodFromHandle(method.MethodHandle) == method);
  }

  interface IShelf<T> { void Put(T item); }
  class Shelf<T> : IShelf<T> {
    void IShelf<T>.Put(T item) {}
    public List<T[]> Sort<U>(Dictionary<U, T> order) => null;
  }
  class BrokenAttribute : Attribute { public BrokenAttribute() { throw new FormatException(); } }
  [Broken] class Broken {}

  public static void TypeParametersStayThemselvesInsideOtherTypes() {
    Type shelf = typeof(Shelf<>), item = shelf.GetGenericArguments()[0];
    MethodInfo sort = shelf.GetMethod("Sort");
    Type order = sort.GetParameters()[0].ParameterType, name = sort.GetGenericArguments()[0];
    Check.Equal("System.Collections.Generic.Dictionary`2[U,T]", order.ToString());
    Check.True(order.GetGenericArguments()[0] == name && order.GetGenericArguments()[1] == item);
    Check.True(sort.ReturnType.GetGenericArguments()[0].GetElementType() == item && order.FullName == null);
    Check.True(name.DeclaringMethod == sort && name.GenericParameterPosition == 0 && item.DeclaringMethod == null);
    Check.Equal(item, shelf.GetInterfaces()[0].GetGenericArguments()[0]);
    InterfaceMapping map = typeof(Shelf<int>).GetInterfaceMap(typeof(IShelf<int>));
    Check.True(map.InterfaceMethods[0].Name == "Put" && map.TargetMethods[0].Name.EndsWith("IShelf<T>.Put"));
  }

  public static void MembersTellTheirTraitsAtOnce() {
    Check.Equal(FieldAttributes.Public | FieldAttributes.Static | FieldAttributes.Literal,
                typeof(Animal).GetField("Usual").Attributes & ~FieldAttributes.HasDefault);
    Check.True(typeof(Cat.Paw).Attributes.HasFlag(TypeAttributes.NestedPublic | TypeAttributes.Sealed));
    MethodAttributes feed = typeof(Cat).GetMethod("Feed").Attributes;
    Check.True(feed.HasFlag(MethodAttributes.Virtual) && (feed & MethodAttributes.MemberAccessMask) ==
                                                             MethodAttributes.Public);
    ParameterInfo diet = typeof(Cat).GetMethod("Swap").GetParameters()[2];
    Check.Equal(ParameterAttributes.Optional | ParameterAttributes.HasDefault, diet.Attributes);
    Check.Equal(typeof(int), typeof(Cat).GetMethod("Feed").ReturnParameter.ParameterType);
    Check.Equal("zoo", Assembly.GetExecutingAssembly().GetCustomAttribute<AssemblyTitleAttribute>().Title);
    Check.Equal(new Version(0, 0, 0, 0), Assembly.GetExecutingAssembly().GetName().Version);
    Check.Throws<FormatException>(() => typeof(Broken).GetCustomAttributes(false));
  }

  public static void ExceptionsAreMadeAnewByReflection() {
    var info = new SerializationInfo(typeof(FormatException), new FormatterConverter());
    new FormatException("why").GetObjectData(info, default(StreamingContext));
    ConstructorInfo constructor = typeof(FormatException).GetConstructor(
        NonPublic | Instance, null, new[] { typeof(SerializationInfo), typeof(StreamingContext) }, null);
    Check.Equal("why", ((Exception)constructor.Invoke(new object[] { info, default(StreamingContext) })).Message);
  }

  [TypeConverter(typeof(PointConverter))] struct Point { public int X; }
  class PointConverter : TypeConverter {
    public override object ConvertFrom(ITypeDescriptorContext context, CultureInfo culture, object value) =>
        new Point { X = int.Parse((string)value) };
  }

  public static void ConvertersReadTexts() {
    Func<Type, string, object> read =
        (type, text) => TypeDescriptor.GetConverter(type).ConvertFromInvariantString(text);
    Check.Items("5, 1.5, Friday, 00:01:00, 7", new[] {
      read(typeof(int), " 5"), read(typeof(double?), "1.5"), read(typeof(DayOfWeek), "friday"),
      read(typeof(TimeSpan), "00:01:00"), ((Point)read(typeof(Point), "7")).X,
    });
    Check.True(read(typeof(int?), "") == null);
    Check.True(TypeDescriptor.GetConverter(typeof(Shown)).GetType() == typeof(TypeConverter));
    Check.Throws<NotSupportedException>(() => read(typeof(Shown), "x"));
  }
}
