using System;
using System.Collections.Generic;
using System.Threading;
using System.Threading.Tasks;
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
    posted.Complete += () => Say("heard " + posted.Code);
    await posted;
    Say(posted.Exception.Message);

    var entry = await Request.LMServerGetAsync("https://maker.test/entry");
    Say(entry.Code + " " + entry.Exception.GetType().Name);
  }
}
