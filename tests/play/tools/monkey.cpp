#include <cstdio>
#include <cstdlib>

#include "tests/play/Monkey.h"

/// Lets one monkey play, and prints for tools/monkey what there is and what it reached. The seed's last digit chooses the save;
/// with a 9 a whole run follows on a spoiled one. With DEEDS set it tells all that it does.
int main(int argc, char** argv) {
	if (argc != 3) return std::fprintf(stderr, "monkey SEED SECONDS\n"), 2;
	using enum Monkey::Save;
	constexpr Monkey::Save Saves[] = {New, Advanced, Advanced, Advanced, Advanced, Advanced, Samples, Spoiled, Spoiled, Advanced};
	uint64_t seed = std::strtoull(argv[1], nullptr, 10);
	std::setvbuf(stdout, nullptr, _IOLBF, 0); // whole lines, for many monkeys print into one pipe
	Monkey monkey(seed, Saves[seed % 10]);
	if (std::getenv("DEEDS")) monkey.tell = [](const std::string& deed) { std::fprintf(stderr, "%s\n", deed.c_str()); };

	float seconds = std::strtof(argv[2], nullptr);
	std::string fault = seed % 10 == 9 ? monkey.Play(seconds / 3) : monkey.Play(seconds);
	if (seed % 10 == 9 && fault.empty()) fault = monkey.PlaySpoiledRun();
	for (auto& name : monkey.Everything()) std::printf("%s %d\n", name.c_str(), monkey.reached.contains(name));
	if (!fault.empty()) std::fprintf(stderr, "seed %s: %s\n", argv[1], fault.c_str());
	return !fault.empty();
}
