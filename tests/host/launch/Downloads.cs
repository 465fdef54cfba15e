using System.Threading.Tasks;
using Pivra;
using Pivra.Impl.DL.Default;

class Sum : IChecksumVerifier {
  int total;
  public void Write(byte[] buffer, int offset, int count) {
    for (int i = 0; i < count; ++i) total += buffer[offset + i];
  }
  public string GetResult() => total.ToString();
}

static class Fetcher {
  static async Task<string> Fetch(string url) {
    var fetched = await DL.GetUrlAsync(url);
    var missing = DL.GetUrlDetail(url + "/missing");
    await missing;
    return string.Join("; ", DL.GetString(url), fetched.ResultString(), fetched.Status, missing.Exception.Message);
  }

  static void Register() => ChecksumVerifyRegistry.Register("Sum", typeof(Sum));
}
