using System.Collections.Generic;
using System.Runtime.Serialization;

namespace System {
  public enum UriKind { RelativeOrAbsolute, Absolute, Relative }
  public enum UriPartial { Scheme, Authority, Path, Query }

  public class UriFormatException : FormatException {
    public UriFormatException() {}
    public UriFormatException(string textString) : base(textString) {}
    protected UriFormatException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  /// An address after RFC 3986. A relative one is only its text.
  public partial class Uri : ISerializable {
    public static readonly string UriSchemeHttp = "http", UriSchemeHttps = "https", UriSchemeFile = "file";
    public static readonly string UriSchemeFtp = "ftp", UriSchemeMailto = "mailto";

    string _scheme, _user = "", _host = "", _path, _query, _fragment;
    int _port;
    bool _hasSlashes;

    Uri() {}
    public Uri(string uriString) : this(uriString, UriKind.Absolute) {}
    public Uri(Uri baseUri, string relativeUri)
        : this(Argument.NotNull(baseUri, nameof(baseUri)).Resolve(relativeUri)) {}
    public Uri(Uri baseUri, Uri relativeUri) : this(baseUri, relativeUri.OriginalString) {}
    public Uri(string uriString, UriKind uriKind) {
      string fault = Read(Argument.NotNull(uriString, nameof(uriString)), uriKind);
      if (fault != null) throw new UriFormatException("Invalid URI: " + fault);
    }

    protected Uri(SerializationInfo info, StreamingContext context)
        : this(Argument.NotNull(info, nameof(info)).GetString("Text"), UriKind.RelativeOrAbsolute) {}

    void ISerializable.GetObjectData(SerializationInfo info, StreamingContext context) =>
        info.AddValue("Text", OriginalString);

    public static bool TryCreate(string uriString, UriKind uriKind, out Uri result) {
      result = new Uri();
      if (uriString == null || result.Read(uriString, uriKind) != null) result = null;
      return result != null;
    }

    public static bool TryCreate(Uri baseUri, string relativeUri, out Uri result) =>
        TryCreate(baseUri?._scheme == null ? null : baseUri.Resolve(relativeUri), UriKind.Absolute, out result);
    public static bool IsWellFormedUriString(string uriString, UriKind uriKind) =>
        TryCreate(uriString, uriKind, out Uri uri) && Legal(uriString) == uriString;

    public string OriginalString { get; private set; }
    public bool IsAbsoluteUri => _scheme != null;
    public string Scheme => Part(_scheme);
    public string UserInfo => Part(_user);
    public string Host => Part(_host);
    public string DnsSafeHost => Host.Trim('[', ']');
    public int Port => Part(_port);
    public string AbsolutePath => Part(_path);
    public string Query => Part(_query);
    public string Fragment => Part(_fragment);
    public bool IsDefaultPort => Port == DefaultPort;
    public bool IsFile => Scheme == UriSchemeFile;
    public bool IsLoopback => Host == "localhost" || _host == "127.0.0.1" || _host == "[::1]" || IsFile && _host == "";
    public string Authority => IsDefaultPort ? _host : _host + ":" + _port;
    public string LocalPath => UnescapeDataString(AbsolutePath);
    public string PathAndQuery => AbsolutePath + _query;
    public string AbsoluteUri => GetLeftPart(UriPartial.Query) + _fragment;
    public string[] Segments =>
        AbsolutePath.Replace("/", "/ ").Split(new[] {' '}, StringSplitOptions.RemoveEmptyEntries);

    int DefaultPort => _scheme == "http" || _scheme == "ws" ? 80 : _scheme == "https" || _scheme == "wss" ? 443 :
        _scheme == "ftp" ? 21 : _scheme == "mailto" ? 25 : -1;
    string Identity => IsAbsoluteUri ? _scheme + ":" + Authority + PathAndQuery : OriginalString;

    public string GetLeftPart(UriPartial part) {
      string text = Scheme + (_hasSlashes ? "://" : ":");
      if (part >= UriPartial.Authority) text += (_user == "" ? "" : _user + "@") + Authority;
      return text + (part == UriPartial.Path ? _path : part == UriPartial.Query ? PathAndQuery : "");
    }

    public override string ToString() => IsAbsoluteUri ? Unescape(AbsoluteUri, Reserved + "%\\") : OriginalString;
    public override bool Equals(object comparand) => comparand is Uri other && Identity == other.Identity;
    public override int GetHashCode() => Identity.GetHashCode();
    public static bool operator ==(Uri uri1, Uri uri2) => Equals(uri1, uri2);
    public static bool operator !=(Uri uri1, Uri uri2) => !Equals(uri1, uri2);

    T Part<T>(T part) =>
        IsAbsoluteUri
            ? part : throw new InvalidOperationException("This operation is not supported for a relative URI.");

    /// Gives what is wrong, or null.
    string Read(string text, UriKind kind) {
      string rest = (OriginalString = text).Trim();
      int colon = SchemeLength(rest);
      if (colon == 0) return kind == UriKind.Absolute ? "The format of the URI could not be determined." : null;
      if (kind == UriKind.Relative) return "A relative URI cannot be created from an absolute one.";
      _scheme = rest.Substring(0, colon).ToLower();
      _port = DefaultPort;
      rest = rest.Substring(colon + 1);
      _fragment = Legal(CutOff(ref rest, rest.IndexOf('#')));
      _query = Legal(CutOff(ref rest, rest.IndexOf('?')));
      _hasSlashes = rest.StartsWith("//");
      if (_hasSlashes) {
        _path = WithoutDots(Legal(CutOff(ref rest, rest.IndexOf('/', 2))));
        return ReadAuthority(rest.Substring(2));
      }
      _path = _scheme == UriSchemeMailto ? "" : Legal(rest);
      return _port < 0 ? null : _path == "" ? ReadAuthority(rest) : "The Authority/Host could not be parsed.";
    }

    string ReadAuthority(string text) {
      int at = text.LastIndexOf('@');
      if (at >= 0) _user = Legal(text.Substring(0, at));
      _host = text.Substring(at + 1).ToLower();
      string port = CutOff(ref _host, _host.IndexOf(':', _host.IndexOf(']') + 1));
      if (port.Length > 1) {
        if (!ushort.TryParse(port.Substring(1), Globalization.NumberStyles.None, null, out ushort number)) {
          return "Invalid port specified.";
        }
        _port = number;
      }
      bool isValid = _host != "" || DefaultPort < 0;
      foreach (char c in _host) isValid &= char.IsLetterOrDigit(c) || "-._[]:".IndexOf(c) >= 0;
      return isValid ? null : "The hostname could not be parsed.";
    }

    string Resolve(string relative) {
      relative = (relative ?? "").Trim();
      if (SchemeLength(relative) > 0) return relative;
      if (relative.StartsWith("//")) return Scheme + ":" + relative;
      if (relative == "" || relative[0] == '#') return GetLeftPart(UriPartial.Query) + relative;
      string kept = relative[0] == '/' ? "" :
                    relative[0] == '?' ? _path : AbsolutePath.Substring(0, _path.LastIndexOf('/') + 1);
      return GetLeftPart(UriPartial.Authority) + kept + relative;
    }

    static int SchemeLength(string text) {
      for (int i = 0; i < text.Length && text[i] < 128; i++) {
        if (text[i] == ':') return i;
        if (!char.IsLetter(text[i]) && (i == 0 || "0123456789+-.".IndexOf(text[i]) < 0)) break;
      }
      return 0;
    }

    static string Legal(string text) => Escape(text, Unreserved + Reserved + "%");

    static string CutOff(ref string text, int at) {
      if (at < 0) return "";
      string tail = text.Substring(at);
      text = text.Substring(0, at);
      return tail;
    }

    static string WithoutDots(string path) {
      var kept = new List<string>();
      string[] parts = Legal(Unescape(path, Reserved + "%\\")).Split('/');
      for (int i = 1; i < parts.Length; i++) {
        if (parts[i] == ".." && kept.Count > 0) kept.RemoveAt(kept.Count - 1);
        if (parts[i] != "." && parts[i] != "..") kept.Add(parts[i]);
        else if (i == parts.Length - 1) kept.Add("");
      }
      return "/" + string.Join("/", kept);
    }
  }
}
