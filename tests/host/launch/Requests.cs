using System;
using System.Collections.Generic;
using System.Threading;
using System.Threading.Tasks;
using Lumora.Corla;
using Pivra;

class Score {
  public string child;
  public int stars;
}

static class Online {
  static readonly int main = Thread.CurrentThread.ManagedThreadId;

  static void Say(string what) =>
      Console.Write(what + (Thread.CurrentThread.ManagedThreadId == main ? " here; " : " elsewhere; "));

  static async Task Play(string newsUrl, string scoresUrl) {
    Say("start");
    Request.IResponse<string> news = await Request.HttpGetAsync(newsUrl, new Dictionary<string, string> { { "for", "Mia Li" } });
    Say(news.Code + " " + news.Result);

    var posted = Request.HttpPost(scoresUrl, null, Request.RequestBody.Json(new Score { child = "Mia", stars = 3 }));
    var isBack = new TaskCompletionSource<bool>();
    posted.Complete += () => {
      Say("heard " + posted.Code);
      Save.Regions["scores"].IntValue["Mia"] = posted.Code;
      UnsafeGlobalTimer.AddTimeout(null, () => {
        Say("saved " + Save.Regions["scores"].IntValue["Mia"]);
        isBack.SetResult(true);
      }, 0);
    };
    await posted;
    await isBack.Task;
    Say(posted.Exception.Message);

    var entry = await Task.Run(() => Request.LMServerGetAsync("https://maker.test/entry"));
    Say(entry.Code + " " + entry.Exception.GetType().Name);
  }
}
