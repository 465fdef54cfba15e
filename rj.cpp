/*
 * Measures how long RapidJSON takes to parse, write and free one large document. It prints the
 * median of fifteen rounds for each, in that order, then the document's size and beginning.
 */
#include "doc.h"
#include <rapidjson/document.h>
#include <rapidjson/writer.h>
#include <chrono>
#include <algorithm>
#include <vector>
#include <cstdio>
using C = std::chrono::steady_clock;
double ms(C::time_point a, C::time_point b) { return std::chrono::duration<double, std::milli>(b - a).count(); }
int main() {
  std::string t = MixedDocument(10 << 20);
  std::vector<double> p, d, w;
  for (int i = 0; i < 15; ++i) {
    auto a = C::now();
    // On the heap, so that freeing it can be timed by itself.
    auto* doc = new rapidjson::Document; doc->Parse(t.c_str());
    auto b = C::now();
    rapidjson::StringBuffer s; rapidjson::Writer<rapidjson::StringBuffer> wr(s); doc->Accept(wr);
    auto c = C::now();
    delete doc;
    auto e = C::now();
    p.push_back(ms(a, b)); w.push_back(ms(b, c)); d.push_back(ms(c, e));
  }
  // Of 15 sorted times, index 7 is the middle one.
  for (auto* v : {&p, &w, &d}) std::sort(v->begin(), v->end()), printf("%.2f ", (*v)[7]);
  size_t n = std::count(t.begin(), t.end(), ',') ;
  printf("ms; %zu bytes %zu commas\n%.400s\n", t.size(), n, t.c_str());
}
