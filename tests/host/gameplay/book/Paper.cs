using Engine;
using Lumora.GamePlay;

/// What games calculate with pages.
static class Paper {
  public static void RectanglesAreMadeOfPlacesAndWidgets() {
    var place = new Rectangle(new Vector2(3, 4));
    Check.Equal(new Vector3(3, 4, 0), place.anchoredPosition);
    Check.Equal(new Vector2(100, 100), place.sizeDelta);
    UiTransform node = SceneObject.Create("node").AddComponent<UiTransform>();
    place.localEuler.z = 90;
    place.Apply(node);
    Rectangle read = node;
    Check.Equal(new Vector2(3, 4), node.AnchoredPosition);
    Check.True(System.Math.Abs(read.localEuler.z - 90) < 0.01f);
    Check.Equal(Rectangle.identity.localScale, new Rectangle((UiTransform)null).localScale);
  }

  public static void PagesAreFolded() {
    var paper = new PaperInfo {width = 200, height = 100};
    PaperInfo.ComputePaper(ref paper, new Rectangle(new Vector2(-100, -50)));
    // The fold begins halfway along the lower edge, and meets the right one 300 heights above.
    Check.True(System.Math.Abs(paper.topCover.localEuler.z - System.Math.Atan2(30000, 100) * 57.29578) < 0.01);
    Check.Equal(new Vector2(200, 100), paper.root.sizeDelta);
  }

  public static void BooksAreSetUpByCode() {
    var page = SceneObject.Create("page").AddComponent<FlippedPaper>();
    var book = SceneObject.Create("book").AddComponent<BookMgr>();
    book.Papers = new[] {Sprite.Create(Texture.White()), Sprite.Create(Texture.White())};
    book.Paper0 = page;
    book.Next();
    book.Next();
    Check.Equal(1, book.Index);
    Check.True(!book.Flipping);
  }
}
