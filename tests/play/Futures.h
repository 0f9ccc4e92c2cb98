#pragma once
#include <functional>
#include <vector>

/// Lives on from the present moment in copies of this process. They all begin alike, and nothing that happens in them
/// changes anything here: two of them that differ by one deed show what it is worth. Only for a world without threads:
/// headless, offline and with no folder for its saves.
class Futures {
public:
	using Answer = std::vector<float>;

	explicit Futures(size_t atOnce) : atOnce_(atOnce) {}
	~Futures() { Wait(); }
	Futures(const Futures&) = delete;

	/// `tell` gets what `life` answers in one of the next calls; nothing when it broke or took too long.
	void Live(const std::function<Answer()>& life, std::function<void(const Answer&)> tell);
	void Wait();
	/// One alone, and its answer.
	static Answer Of(const std::function<Answer()>& life);

private:
	void FinishOne();

	struct Copy {
		int process, pipe;
		std::function<void(const Answer&)> tell;
	};
	std::vector<Copy> copies_;
	size_t atOnce_;
};
