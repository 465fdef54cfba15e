using System;
using System.Linq;
using System.Net;

static class Identifiers {
  public static void Versions() {
    Check.Items("1.2, 1.2.0, 1.2.0.0, 1.10, 2.0",
                new[] {"2.0", "1.2.0.0", " 1.10 ", "1.2", "1.2.0"}.Select(Version.Parse).OrderBy(version => version));
    Check.True(new Version(1, 2) < new Version("1.2.0") && new Version(1, 2) == new Version("1.2") &&
               new Version() != null);
    foreach (string bad in new[] {null, "", "1", "1.2.3.4.5", "1.-2", "1.x", "1..2"}) {
      Check.True(!Version.TryParse(bad, out _));
    }
    Check.Throws<ArgumentException>(() => Version.Parse("1"));
    Check.Throws<FormatException>(() => Version.Parse("1.x"));
    Check.Throws<ArgumentException>(() => new Version(1, 2).ToString(3));
  }

  public static void Guids() {
    var known = new Guid("00112233-4455-6677-8899-AABBCCDDEEFF");
    Check.Equal("33-22-11-00-55-44-77-66-88-99-AA-BB-CC-DD-EE-FF", BitConverter.ToString(known.ToByteArray()));
    Check.Equal("{00112233-4455-6677-8899-aabbccddeeff}", $"{new Guid(known.ToByteArray()):B}");
    Check.Equal("fffffffe-fffd-fffc-0102-030405060708", new Guid(-2, -3, -4, 1, 2, 3, 4, 5, 6, 7, 8).ToString());
    Guid fresh = Guid.NewGuid();
    foreach (char format in "NDBPX") Check.Equal(fresh, Guid.Parse(fresh.ToString(format.ToString())));
    Check.True(fresh != Guid.NewGuid() && fresh.ToString()[14] == '4' && fresh.CompareTo(Guid.Empty) > 0);
    Check.Throws<FormatException>(() => Guid.Parse("00112233-4455-6677-8899-aabbccddeefg"));
  }

  public static void TextsForTheWeb() {
    Check.Equal("&lt;a&amp;&quot;&#39;&#233;€&#128512;", WebUtility.HtmlEncode("<a&\"'é€😀"));
    Check.Equal("&lt;×ÿ™A😀&no;&#xD800;&",
                WebUtility.HtmlDecode("&amp;lt;&times;&yuml;&trade;&#65;&#x1F600;&no;&#xD800;&"));
    Check.Equal("a+b%2B(%C3%A9)%7E", WebUtility.UrlEncode("a b+(é)~"));
    Check.Equal("a b+é", WebUtility.UrlDecode("a+b%2B%c3%a9"));
  }

  public static void Addresses() {
    var uri = new Uri("HTTPS://me@Example.org:8443/a b/../c d/é?x=1&y=%26#top");
    Check.Items("https, me, example.org, 8443, /c%20d/%C3%A9, ?x=1&y=%26, #top",
                new object[] {uri.Scheme, uri.UserInfo, uri.Host, uri.Port, uri.AbsolutePath, uri.Query, uri.Fragment});
    Check.Equal("https://me@example.org:8443/c d/é?x=1&y=%26#top", uri.ToString());
    Check.Equal(new Uri("http://a"), new Uri("http://A:80/#b"));
    // From RFC 3986.
    var home = new Uri("http://a/b/c/d;p?q");
    Check.Items("http://a/b/c/g, http://a/g, http://g/, http://a/b/c/d;p?y, http://a/b/c/d;p?q#s, http://a/b/",
                "g ../../../g //g ?y #s ..".Split().Select(relative => new Uri(home, relative)));
    foreach (string bad in new[] {"a/b", "http://", "http://a:x/", "http://a b/"}) {
      Check.Throws<UriFormatException>(() => new Uri(bad));
    }
    Check.Equal("a%20%26%2F~%E2%82%AC", Uri.EscapeDataString("a &/~€"));
    Check.Equal("a+ €%FF%2", Uri.UnescapeDataString("a+%20%e2%82%AC%FF%2"));
  }
}
