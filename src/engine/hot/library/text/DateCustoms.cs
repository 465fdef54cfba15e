namespace System.Globalization {
  /// What a country calls its days and months and how it writes dates, for the cultures that programs ask for by name.
  static class DateCustoms {
    /// The order of the fields in a row. The last is there only where a month has another form beside a day's number.
    public const int Name = 0, English = 1, Native = 2, FirstDay = 3, WeekRule = 4, Morning = 5, Afternoon = 6,
                     ShortDate = 7, LongDate = 8, ShortTime = 9, MonthDay = 10, YearMonth = 11, Days = 12,
                     ShortDays = 13, Months = 14, ShortMonths = 15, DatedMonths = 16;

    // A language alone stands for its first row.
    static readonly string[] All = {
      "en-US|English (United States)|English (United States)|0|0|AM|PM|" +
          "M/d/yyyy|dddd, MMMM d, yyyy|h:mm tt|MMMM d|MMMM yyyy|" +
          "Sunday Monday Tuesday Wednesday Thursday Friday Saturday|Sun Mon Tue Wed Thu Fri Sat|" +
          "January February March April May June July August September October November December|" +
          "Jan Feb Mar Apr May Jun Jul Aug Sep Oct Nov Dec",
      "en-GB|English (United Kingdom)|English (United Kingdom)|1|2|am|pm|" +
          "dd/MM/yyyy|dd MMMM yyyy|HH:mm|d MMMM|MMMM yyyy|" +
          "Sunday Monday Tuesday Wednesday Thursday Friday Saturday|Sun Mon Tue Wed Thu Fri Sat|" +
          "January February March April May June July August September October November December|" +
          "Jan Feb Mar Apr May Jun Jul Aug Sep Oct Nov Dec",
      "de-DE|German (Germany)|Deutsch (Deutschland)|1|2|vorm.|nachm.|" +
          "dd.MM.yyyy|dddd, d. MMMM yyyy|HH:mm|d. MMMM|MMMM yyyy|" +
          "Sonntag Montag Dienstag Mittwoch Donnerstag Freitag Samstag|So Mo Di Mi Do Fr Sa|" +
          "Januar Februar März April Mai Juni Juli August September Oktober November Dezember|" +
          "Jan Feb Mär Apr Mai Jun Jul Aug Sep Okt Nov Dez",
      "es-ES|Spanish (Spain)|español (España)|1|2|a. m.|p. m.|" +
          "dd/MM/yyyy|dddd, d' de 'MMMM' de 'yyyy|H:mm|d 'de' MMMM|MMMM' de 'yyyy|" +
          "domingo lunes martes miércoles jueves viernes sábado|dom. lun. mar. mié. jue. vie. sáb.|" +
          "enero febrero marzo abril mayo junio julio agosto septiembre octubre noviembre diciembre|" +
          "ene. feb. mar. abr. may. jun. jul. ago. sept. oct. nov. dic.",
      "fr-FR|French (France)|français (France)|1|2|AM|PM|" +
          "dd/MM/yyyy|dddd d MMMM yyyy|HH:mm|d MMMM|MMMM yyyy|" +
          "dimanche lundi mardi mercredi jeudi vendredi samedi|dim. lun. mar. mer. jeu. ven. sam.|" +
          "janvier février mars avril mai juin juillet août septembre octobre novembre décembre|" +
          "janv. févr. mars avr. mai juin juil. août sept. oct. nov. déc.",
      "it-IT|Italian (Italy)|italiano (Italia)|1|2|AM|PM|" +
          "dd/MM/yyyy|dddd d MMMM yyyy|HH:mm|d MMMM|MMMM yyyy|" +
          "domenica lunedì martedì mercoledì giovedì venerdì sabato|dom lun mar mer gio ven sab|" +
          "gennaio febbraio marzo aprile maggio giugno luglio agosto settembre ottobre novembre dicembre|" +
          "gen feb mar apr mag giu lug ago set ott nov dic",
      "pt-BR|Portuguese (Brazil)|português (Brasil)|0|0|AM|PM|" +
          "dd/MM/yyyy|dddd, d' de 'MMMM' de 'yyyy|HH:mm|d 'de' MMMM|MMMM' de 'yyyy|" +
          "domingo segunda-feira terça-feira quarta-feira quinta-feira sexta-feira sábado|" +
          "dom seg ter qua qui sex sáb|" +
          "janeiro fevereiro março abril maio junho julho agosto setembro outubro novembro dezembro|" +
          "jan fev mar abr mai jun jul ago set out nov dez",
      "ru-RU|Russian (Russia)|русский (Россия)|1|0|ДП|ПП|" +
          "dd.MM.yyyy|d MMMM yyyy 'г.'|H:mm|d MMMM|MMMM yyyy|" +
          "воскресенье понедельник вторник среда четверг пятница суббота|вс пн вт ср чт пт сб|" +
          "январь февраль март апрель май июнь июль август сентябрь октябрь ноябрь декабрь|" +
          "янв. февр. март апр. май июнь июль авг. сент. окт. нояб. дек.|" +
          "января февраля марта апреля мая июня июля августа сентября октября ноября декабря",
      "ja-JP|Japanese (Japan)|日本語 (日本)|0|0|午前|午後|" +
          "yyyy/MM/dd|yyyy'年'M'月'd'日'|H:mm|M'月'd'日'|yyyy'年'M'月'|" +
          "日曜日 月曜日 火曜日 水曜日 木曜日 金曜日 土曜日|日 月 火 水 木 金 土|" +
          "1月 2月 3月 4月 5月 6月 7月 8月 9月 10月 11月 12月|" +
          "1月 2月 3月 4月 5月 6月 7月 8月 9月 10月 11月 12月",
      "zh-CN|Chinese (China)|中文 (中国)|1|0|上午|下午|" +
          "yyyy/M/d|yyyy'年'M'月'd'日'|H:mm|M'月'd'日'|yyyy'年'M'月'|" +
          "星期日 星期一 星期二 星期三 星期四 星期五 星期六|周日 周一 周二 周三 周四 周五 周六|" +
          "一月 二月 三月 四月 五月 六月 七月 八月 九月 十月 十一月 十二月|" +
          "1月 2月 3月 4月 5月 6月 7月 8月 9月 10月 11月 12月",
    };

    public static string[] Cultures => Array.ConvertAll(All, row => row.Substring(0, row.IndexOf('|')));

    /// Null for the invariant culture, and for one that isn't known.
    public static string[] Of(string culture) =>
        Array.Find(All, row => IsOf(culture, row.Substring(0, row.IndexOf('|'))))?.Split('|');

    static bool IsOf(string culture, string name) =>
        culture != "" && (name + "-").StartsWith(culture + "-", StringComparison.OrdinalIgnoreCase);
  }
}
