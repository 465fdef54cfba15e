#include "host/net/cache/url_caching.h"

#include "host/net/cache/cache_fixture.h"

namespace Lumora::Nimbra::Caching {
namespace {

using UrlCachingTest = CacheTest;

TEST_F(UrlCachingTest, CallersShareOneTransferAndThenTheCopy) {
  server.Serve("/shared.png", {.body = "picture"});
  const Text url = server.Url("/shared.png");
  const auto first = UrlCaching::GetFile(url), second = UrlCaching::GetFile(url);
  EXPECT_EQ(first->Progress(), 0);
  EXPECT_THROW(first->OpenRead(), InvalidOperationException);
  EXPECT_THAT(UrlCachingQueue::queue, ElementsAre(first, second));
  bool wasDone = false;
  first->AddComplete([&] { wasDone = first->IsDone() && first->Progress() == 1; });
  EXPECT_FALSE(ErrorOf(first));
  EXPECT_TRUE(wasDone);

  for (const auto& detail : {first, second, UrlCaching::GetFile(url)}) {
    EXPECT_EQ(detail->FilePath(), UrlCaching::GetCachePath(url));
    EXPECT_EQ(ViewOf(detail->OpenRead()->ReadToEnd()), "picture");
  }
  EXPECT_EQ(server.Requests().size(), 1u);
  EXPECT_THAT(UrlCachingQueue::queue, IsEmpty());
  Files::DeleteFile(first->FilePath());
  EXPECT_THROW(first->OpenRead(), FileNotFoundException);
}

TEST_F(UrlCachingTest, FailuresStandInTheDetail) {
  server.Serve("/slow", {.stallsHead = true});
  CancelSource source;
  const std::pair<UrlCachingDetailPtr, const char*> cases[] = {
      {UrlCaching::GetFile(server.Url("/slow"), source.Token()), "OperationCanceledException"},
      {UrlCaching::GetFile(server.Url("/missing")), "DownloadErrorException: [HttpError]"},
      {UrlCaching::GetFile("http://"), "DownloadErrorException: [NetworkError]"},
      {UrlCaching::GetFile("/no/such/file"), "FileNotFoundException"},
      {UrlCaching::GetFile(" "), "ArgumentNullException"}};
  source.Cancel();
  for (const auto& [detail, told] : cases) {
    EXPECT_THAT(Told(ErrorOf(detail)), StartsWith(told));
    EXPECT_EQ(detail->FilePath(), nullptr);
  }
  EXPECT_THROW(UrlCaching::GetCachePath(""), ArgumentNullException);
}

}  // namespace
}  // namespace Lumora::Nimbra::Caching
