using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using App.Common;
using App.Main;

/// Calls on texts, paths, files and single values.
static class Values {
  public static void AddressesAreJoined() {
    Check.Equal("http://a/b/c", AppUtil.UrlCombine("http://a/", "/b/", "c"));
    Check.Equal("http://a//b", AppUtil.UrlCombine("http://a//", "b"));
    Check.Equal("http://a/b/", AppUtil.UrlCombine("http://a", "b", "/"));
    Check.Equal("http://a", AppUtil.UrlCombine("http://a/"));
    Check.Equal("baseUrl", Check.Throws<ArgumentNullException>(() => AppUtil.UrlCombine("", null)).ParamName);
    Check.Equal("android", AppUtil.BuildTargetName);
    Check.Throws<NotSupportedException>(() => AppUtil.StandaloneTargetName.ToString());
  }

  public static void PathsHaveParts() {
    Check.Equal("a/b", " a\\b ".MakePathStandard());
    Check.Equal("a/b", IOExtension.GetDirectoryName(" a\\b\\c.png"));
    Check.Equal("", IOExtension.GetDirectoryName("c.png"));
    Check.Equal("c.png", IOExtension.GetFileName("a_b_c.png", "_"));
    Check.Equal("a.png", IOExtension.GetFileName("a.png", "::"));
    Check.Equal("c", IOExtension.GetFileNameWithoutExtention("a/b.x/c.png", "/"));
    Check.Equal("a.b/c", IOExtension.GetFilePathWithoutExtention("a.b/c.png"));
    Check.Equal("name", IOExtension.GetFilePathWithoutExtention("name"));
    Check.Equal("", ((string)null).GetPathParentFolder());
    Check.Equal("a/b", "a/b/c".GetPathParentFolder());
    Check.Equal("a/b", "a".CombinePath("b"));

    Check.Equal("c.tar.gz", "a\\b/c.tar.gz".GetFileName());
    Check.Equal("c.tar", "a\\b/c.tar.gz".GetFileNameWithoutExtend());
    Check.Equal(".gz", "a\\b/c.tar.gz".GetFileExtendName());
    Check.Equal("a/b", "a\\b/c.tar.gz".GetDirPath());
    Check.Throws<ArgumentOutOfRangeException>(() => "name".GetFileExtendName());
    Check.Items("c, c, c", new[] {"a/b/c/", "a/b/c", "a\\c"}.Select(IOExtension.GetLastDirName));
  }

  public static void FilesAndFoldersComeAndGo() {
    string root = Path.Combine(Path.GetTempPath(), "values-" + Guid.NewGuid());
    try {
      string inner = root.CombinePath("one/two");
      File.WriteAllText(inner.CombinePath("a.TXT").CreateDirIfNotExists4FilePath(), "a");
      File.WriteAllText(root.CombinePath("b.txt"), "b");
      File.WriteAllText(root.CombinePath("c.png"), "c");
      Check.Items("b.txt, a.TXT", root.GetDirSubFilePathList(true, ".txt").Select(Path.GetFileName));
      Check.Equal(2, root.GetDirSubFilePathList(false).Count);
      Check.True(root.CombinePath("b.txt").DeleteFileIfExists());
      Check.True(!root.CombinePath("b.txt").DeleteFileIfExists());
      inner.EmptyDirIfExists();
      Check.Equal(0, inner.GetDirSubFilePathList().Count);
      root.CombinePath("new").EmptyDirIfExists();
      Check.True(Directory.Exists(root.CombinePath("new")));
    } finally {
      root.DeleteDirIfExists();
      root.DeleteDirIfExists();
    }
    Check.True(!Directory.Exists(root));
  }

  public static void TextsAreTestedAndChanged() {
    Check.True("".IsNullOrEmpty() && "a".IsNotNullAndEmpty() && !((string)null).IsNotNullAndEmpty());
    Check.True(" \t".IsTrimNullOrEmpty() && ((string)null).IsTrimNullOrEmpty() && " a ".IsTrimNotNullAndEmpty());
    Check.Items("a, b, ", StringExtention.Split("a|b|", '|'));
    Check.Equal("My Value X", "myValueX".ToSpacedCamelCase());
    Check.Equal("My Value", "my Value".ToSpacedCamelCase());
    Check.Equal("Ab aB ", "ab".UppercaseFirst() + " " + "AB".LowercaseFirst() + " " + "".UppercaseFirst());
    Check.Equal("a\nb\nc\n", "a\r\nb\rc\n".ToUnixLineEndings());
    Check.Equal("1-x", "{0}-{1}".FillFormat(1, "x"));
    Check.Equal("pre-ab1", "a".Append("b").Append(1).ToString().AddPrefix("pre-"));
    Check.Equal("a007", "a".AppendFormat("{0:000}", 7).ToString());
    Check.Items("12, 0, -1", new[] {"12".ToInt(), "x".ToInt(), "1.5".ToInt(-1)});
    Check.Items("1.5, 2", new[] {"1.5".ToFloat(), "".ToFloat(2)});
    Check.Equal(new DateTime(2020, 2, 3), "2020-02-03".ToDateTime());
    Check.Equal(DateTime.MaxValue, "soon".ToDateTime(DateTime.MaxValue));
    Check.True("a一".HasChinese() && "龥".HasChinese() && !"aé・".HasChinese() && "a b".HasSpace() && !"ab".HasSpace());
  }

  class Marked : Attribute {}
  [Marked] class Toy {
    public int size = 3;
    public string Name { get; set; } = "toy";
    public int Grow(int by) => size += by;
  }
  class Ball : Toy {}

  public static void MembersAreReachedByName() {
    var toy = new Toy();
    Check.Equal(5, toy.InvokeByReflect("Grow", 2));
    Check.Equal(null, toy.InvokeByReflect("Shrink", 2));
    Check.Equal(5, toy.GetFieldByReflect("size"));
    Check.Equal("toy", toy.GetPropertyByReflect("Name"));
    Check.True(toy.GetFieldByReflect("Name") == null && toy.GetPropertyByReflect("size") == null);
    Check.True(typeof(Ball).HasAttribute(typeof(Marked), true) && !typeof(Ball).HasAttribute(typeof(Marked), false));
    Check.True(!typeof(Toy).GetMethod("Grow").HasAttribute(typeof(Marked), true));
    Check.True(ReflectionExtension.GetMainScriptAssembly() == typeof(Toy).Assembly);
    Check.True(ReflectionExtension.GetEditorScriptAssembly() == null);
  }

  public static void ValuesAreAskedShortly() {
    object toy = new Toy(), heard = null;
    toy.DoIfNotNull(each => heard = each);
    ((string)null).DoIfNotNull(each => heard = null);
    Check.True(toy.Is(heard) && !toy.Is(new Toy()) && toy.IsNotNull() && ((Toy)null).IsNull());
    int calls = 0;
    Check.True(true.Do(() => calls++) && !false.Do(() => calls += 10) && !false.Do(condition => calls += condition ? 100 : 1000));
    Check.Equal(1001, calls);
    Check.Equal("Values+Toy", GenericUtil.GetTypeName<Toy>());
    Check.Equal(0, typeof(int).DefaultForType());
    Check.Equal(null, typeof(Toy).DefaultForType());

    int[] hits = {0, 30, 100};
    for (int i = 0; i < 3; i++) hits[i] = Enumerable.Repeat(hits[i], 2000).Count(ProbilityHelper.PercentProbability);
    Check.True(hits[0] == 0 && hits[1] > 500 && hits[1] < 700 && hits[2] == 2000);
  }
}
