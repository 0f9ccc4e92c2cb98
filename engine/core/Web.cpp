/*
 * Fetches what stands at a web address into memory, under limits of size, time and reach, and
 * holds two helpers that escape text and open a browser. A fetch checks the host, sets up a curl
 * request that fills a WebSink, and lets Transfer drive it until it ends or is stopped. A failure
 * comes back as a text without bytes.
 */
#include "engine/core/Web.h"

#include <SDL.h>
#include <curl/curl.h>

#include "engine/core/World.h"

namespace {
constexpr long MostRedirects = 3;
constexpr const char* WebProtocols = "http,https";

template <class T, auto Free>
using CurlOwned = std::unique_ptr<T, std::integral_constant<decltype(Free), Free>>;

/// Empty for what is no address.
std::string HostOf(const std::string& address) {
	CurlOwned<CURLU, curl_url_cleanup> url(curl_url());
	char* host = nullptr;
	// When the address can't be parsed, the second call is skipped and host stays null.
	if (curl_url_set(url.get(), CURLUPART_URL, address.c_str(), 0) || curl_url_get(url.get(), CURLUPART_HOST, &host, 0))
		return "";
	return CurlOwned<char, curl_free>(host).get();
}

struct WebSink {
	size_t limit;
	std::vector<uint8_t> bytes;

	// Curl takes a smaller count than it passed for a failed write and ends with
	// CURLE_WRITE_ERROR, which FetchFromWeb reports as too large.
	static size_t Take(char* data, size_t, size_t count, WebSink* sink) {
		if (sink->bytes.size() + count > sink->limit) return 0;
		sink->bytes.insert(sink->bytes.end(), data, data + count);
		return count;
	}
};

/// As curl_easy_perform, but it can be stopped at any moment.
CURLcode Transfer(CURL* request, std::stop_token stop) {
	CurlOwned<CURLM, curl_multi_cleanup> multi(curl_multi_init());
	// A stop from another thread ends the poll below at once. Declared after multi, so it is gone
	// before that handle is cleaned up.
	std::stop_callback wake(stop, [&] { curl_multi_wakeup(multi.get()); });
	curl_multi_add_handle(multi.get(), request);
	int running = 1, queued = 0;
	while (!stop.stop_requested() && curl_multi_perform(multi.get(), &running) == CURLM_OK && running)
		curl_multi_poll(multi.get(), nullptr, 0, 1000, nullptr);
	CURLMsg* end = curl_multi_info_read(multi.get(), &queued);
	// A transfer stopped midway has left no message and counts as aborted.
	CURLcode result = end ? end->data.result : CURLE_ABORTED_BY_CALLBACK;
	curl_multi_remove_handle(multi.get(), request);
	return result;
}
} // namespace

WebAnswer FetchFromWeb(const std::string& address, WebLimits limits, std::stop_token stop) {
	static const CURLcode started = curl_global_init(CURL_GLOBAL_DEFAULT);
	if (started) return {{}, curl_easy_strerror(started)};
	std::string host = HostOf(address);
	bool isHere = host == "127.0.0.1" || host == "localhost";
	if (host.empty()) return {{}, "no web address"};
	// Redirects too are followed only when online, so a local answer can't lead the request on to
	// another machine.
	if (!isHere && !limits.online) return {{}, "offline"};

	WebSink sink{limits.bytes, {}};
	CurlOwned<CURL, curl_easy_cleanup> request(curl_easy_init());
	auto set = [&](CURLoption option, auto value) { curl_easy_setopt(request.get(), option, value); };
	set(CURLOPT_URL, address.c_str());
	set(CURLOPT_PROTOCOLS_STR, WebProtocols);
	set(CURLOPT_REDIR_PROTOCOLS_STR, WebProtocols);
	set(CURLOPT_FOLLOWLOCATION, long(limits.online));
	set(CURLOPT_MAXREDIRS, MostRedirects);
	set(CURLOPT_TIMEOUT_MS, long(limits.seconds * 1000));
	set(CURLOPT_FAILONERROR, 1L);
	set(CURLOPT_NOSIGNAL, 1L);
	set(CURLOPT_QUICK_EXIT, 1L); // stopping doesn't wait for a name server
	set(CURLOPT_WRITEFUNCTION, &WebSink::Take);
	set(CURLOPT_WRITEDATA, &sink);
	if (isHere) set(CURLOPT_PROXY, "");
	CURLcode result = Transfer(request.get(), stop);
	if (result) return {{}, result == CURLE_WRITE_ERROR ? "too large" : curl_easy_strerror(result)};
	return {std::move(sink.bytes), ""};
}

std::string EncodedForAddress(std::string_view text) {
	// Curl would take a length of 0 as a request to measure the text up to its terminator, which a
	// view need not have.
	if (text.empty()) return "";
	return CurlOwned<char, curl_free>(curl_easy_escape(nullptr, text.data(), int(text.size()))).get();
}

void OpenInBrowser(const std::string& address) {
	if (!address.starts_with("https://") || World::Current()->options.headless) return;
	if (SDL_OpenURL(address.c_str()) != 0) LogWarning(std::string("no browser opens: ") + SDL_GetError());
}
