/*
 * Fetches and unpacks a picture on a worker thread. isDone_ is set last, after the picture or the
 * error is in place, so both may be read once it is true.
 */
#include "engine/render/WebPicture.h"

#include <stb_image.h>

#include "engine/render/Texture.h"

WebPicture::WebPicture(std::string address, WebLimits limits, int longestSide)
    : worker_([=, this](std::stop_token stop) {
	      WebAnswer answer = FetchFromWeb(address, limits, stop);
	      error_ = answer.error;
	      if (error_.empty()) Unpack(answer.bytes, longestSide);
	      isDone_ = true;
      }) {}

void WebPicture::Unpack(const std::vector<uint8_t>& bytes, int longestSide) {
	std::string_view start(reinterpret_cast<const char*>(bytes.data()), bytes.size());
	bool isUsualKind = start.starts_with("\x89PNG") || start.starts_with("\xFF\xD8");
	int width = 0, height = 0, channels = 0;
	// Reads the size from the header alone, so a picture that is too large is turned down before
	// its pixels take up memory.
	bool fits = isUsualKind && stbi_info_from_memory(bytes.data(), int(bytes.size()), &width, &height, &channels) &&
	    std::max(width, height) <= longestSide;
	if (fits) picture_ = Texture::FromFileBytes(bytes);
	if (!picture_) error_ = "no picture, or too large a one";
}
