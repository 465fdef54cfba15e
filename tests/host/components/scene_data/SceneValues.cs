using System;
using System.Linq;
using Engine;
using Lumora.CodingTools;

/// Reads what the scene of `scene_data_test.cpp` stores.
static class SceneValues {
  static SceneData Data => SceneObject.Find("Data").GetComponent<SceneData>();
  static SceneDataArray Arrays => SceneObject.Find("Data").GetComponent<SceneDataArray>();

  public static void EveryKindComesFromTheScene() {
    Check.Equal(4, Data.GetInt("Seats"));
    Check.Equal(-7, Data.GetInt("Crew", "Age"));
    Check.Equal(5000000000, Data.GetLong("Id"));
    Check.Equal(2.5f, Data.GetFloat("Speed"));
    Check.Equal("小船", Data.GetString("Name"));
    Check.True(Data.GetBool("IsNew"));
    Check.Equal(new Vector3(1, 0, 2), Data.GetVector3("Home"));
    Check.Equal(new Color(1, 0, 0, 1), Data.GetColor("Paint"));
    Check.Equal(4f, Data.GetAnimationCurve("Sway").Evaluate(2));
    Check.Equal("Sail", Data.GetSceneObject("Sail").Name);
    Check.Equal(new Vector3(1, 2, 3), Data.GetTransform("Place").Position);
    Check.Equal("Boat", Data.GetCamera("Eye").Owner.Name);
    Check.Equal("Sail", Data.GetObject("Any").Name);
    Check.Equal("map.png", ((Texture)Data.GetObject("Map")).Name);
    Check.Equal("flag.png", Data.GetTexture("Flag").Name);
    Check.Equal("covers/boat.png", Data.GetCatalogAssetRef("Cover").key);
  }

  public static void MissingValuesAreNoneOrZero() {
    Check.Equal(0, Data.GetInt("seats"));
    Check.Equal(null, Data.GetString("Seats"));
    Check.Equal(new Color(), Data.GetColor("Seats"));
    Check.Equal(null, Data.GetSceneObject("Crew", "Sail"));
    Check.Equal(null, Arrays.GetInt("Legs"));
  }

  public static void ALabelAndANameAreOneKey() {
    Check.Equal(4, Data.GetInt("Bo", "atSeats"));
    Check.Equal(4, Data.GetInt(null, "BoatSeats"));
    Check.True(Data.Contain("Boat", "Seats", SceneDataType.Int));
    Check.True(!Data.Contain("Boat", "Seats", SceneDataType.Float));
    Check.True(!Data.Contain("Boat", "Seats", SceneDataType.Null) && !Data.Contain("Boat", "Seats", (SceneDataType)34));
    Check.Items("1, -1, -1", new[] {Data.GetIndex(SceneDataType.Int, "CrewAge"), Data.GetIndex(SceneDataType.Int, "Age"),
                                    Data.GetIndex((SceneDataType)(-1), "CrewAge")});
    var empty = SceneObject.Create("Empty").AddComponent<SceneData>();
    Check.Throws<ArgumentOutOfRangeException>(() => empty.GetInt("Seats"));
    Check.Equal(0, empty.GetInt("Boat", "Seats"));
  }

  public static void CodeCanChangeTheLists() {
    var data = SceneObject.Create("Own").AddComponent<SceneData>();
    data.IntDatas.Add(new SceneData.IntData("a", 1));
    Check.Equal(1, data.GetInt("", "a"));
    data.IntDatas[0].Key = "b";
    Check.Items("1, 0", new[] {data.GetInt("", "a"), data.GetInt("", "b")});  // until the list gets another length
    data.IntDatas.Add(new SceneData.IntData("c", 3));
    Check.Items("0, 1, 3", new[] {data.GetInt("", "a"), data.GetInt("", "b"), data.GetInt("", "c")});
    data.IntDatas.Add(new SceneData.IntData("c", 4));
    for (int i = 0; i < 2; i++) Check.Throws<ArgumentException>(() => data.GetInt("", "b"));
    Check.Equal(0f, data.GetFloat("", "b"));
    data.IntDatas.RemoveAt(2);
    Check.Equal(3, data.GetInt("", "c"));
  }

  public static void TablesAreRead() {
    SheetData sheet = Data.GetExcelData("Table").SheetDatas.Single();
    Check.Equal("Fish", sheet.SheetName);
    Check.Items("cod, 3, True, ", sheet.Datas.SelectMany(row => row));
    Check.Equal(null, Data.GetExcelData("Boat", "Other").SheetDatas);
    Check.Throws<NullReferenceException>(() => Data.GetExcelData("Blank"));
    Check.Throws<NullReferenceException>(() => Data.GetExcelData("Missing"));
  }

  public static void ArraysAreShared() {
    Arrays.GetInt("Seats")[0] = 9;
    Check.Items("9, 2", Arrays.GetInt("Boat", "Seats"));
    Check.True(Arrays.GetInt("None") == null && Arrays.Contain("Boat", "None", SceneDataType.Int));
    Check.Items("red.png, blue.png", Arrays.GetTexture("Flags").Select(flag => flag.Name));
    Check.Equal(2, Arrays.GetExcelData("Tables").Length);
    Check.Equal(0, Arrays.GetExcelData("Tables")[1].SheetDatas.Count);
    Check.Throws<NullReferenceException>(() => Arrays.GetExcelData("Broken"));
    Check.Throws<NullReferenceException>(() => Arrays.GetExcelData("Missing"));
  }

  public static void TheEndIsTold() {
    int first = 0, second = 0;
    var data = SceneObject.Create("Short").AddComponent<SceneData>();
    data.InitDestroyAction(() => first++);
    data.InitDestroyAction(() => second++);
    data.Owner.DestroyNow();
    Check.Items("0, 1", new[] {first, second});
  }
}
