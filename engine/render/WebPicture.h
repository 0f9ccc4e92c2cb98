#pragma once
#include <atomic>
#include <memory>
#include <thread>

#include "engine/core/Web.h"

class Texture;

/// A png or jpg that is fetched and unpacked beside the main thread. Dropping it ends that at once.
class WebPicture {
public:
	/// `longestSide` is in pixels: a small file can hold a huge picture.
	WebPicture(std::string address, WebLimits limits, int longestSide);

	bool IsDone() const { return isDone_; }
	/// Once it is done: the picture, or null and why.
	std::shared_ptr<Texture> Picture() const { return picture_; }
	const std::string& Error() const { return error_; }

private:
	void Unpack(const std::vector<uint8_t>& bytes, int longestSide);

	std::shared_ptr<Texture> picture_;
	std::string error_;
	std::atomic<bool> isDone_ = false;
	std::jthread worker_; // last, so that it ends first
};
