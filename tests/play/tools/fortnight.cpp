#include <cstdio>
#include <cstdlib>

#include "engine/render/Screen.h"
#include "engine/ui/UiSystem.h"
#include "tests/play/Newcomer.h"

static constexpr int Fortnight = 14; // days
static constexpr double FirstMidnight = 1709510400; // s since 1970: Monday, 4 March 2024

static void TellWhere(Phone& phone, const char* shots) {
	std::string texts;
	for (const std::string& text : phone.Game().Get<UiSystem>().VisibleTexts()) texts += " | " + text;
	std::fprintf(stderr, "in %s, which shows%s\n", phone.Game().ActiveScene().c_str(), texts.c_str());
	if (!shots) return;
	phone.Game().Get<Screen>().SavePicture(std::string(shots) + "/fault.png");
	std::filesystem::copy(
	    phone.SaveFolder(), shots, std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing);
}

/// Lets a new player live through his first days, from an empty data folder, and prints his diary. With "rough" his phone breaks
/// off and restarts all the time, and its clock can't be trusted: then only what gets lost or doubled counts, not how far he
/// comes. With "victory" his diary ends on the day of his first won run. With a folder in SHOTS, each screen leaves a picture
/// there when he first sees it, and a fault its own and its save.
int main(int argc, char** argv) {
	if (argc < 2) return std::fprintf(stderr, "fortnight SEED [DAYS [rough|victory]]\n"), 2;
	const uint64_t seed = std::strtoull(argv[1], nullptr, 10);
	const int days = argc > 2 ? std::atoi(argv[2]) : Fortnight;
	const char* shots = std::getenv("SHOTS");
	setenv("TZ", "UTC", true);
	std::setvbuf(stdout, nullptr, _IOLBF, 0);

	const std::string_view life = argc > 3 ? argv[3] : "";
	const bool isRough = life == "rough", endsWithVictory = life == "victory";
	Phone phone(seed, FirstMidnight, shots, isRough);
	if (shots) phone.album = shots;
	Newcomer player(phone, seed);
	try {
		while (player.diary.Day() <= days && !(endsWithVictory && player.diary.FirstWonRun())) player.LiveDay();
	} catch (const Phone::Fault& fault) {
		std::fprintf(stderr, "day %d, %s: %s\n", player.diary.Day(), player.doing.c_str(), fault.what.c_str());
		return TellWhere(phone, shots), 1;
	}
	if (endsWithVictory) return std::printf("first run won: %d\n", player.diary.FirstWonRun()), 0;
	player.diary.PrintAccounts();
	std::printf("%d starts\n", phone.starts);
	std::printf("not built:");
	for (auto& item : BuilderDataControl::Instance()->builderList)
		if (!BuilderDataControl::IsUnlock(item.builderItemType)) std::printf(" %s", ToText(item.builderItemType).c_str());
	std::printf("\n");
	if (std::string missed = player.Missed(); !missed.empty())
		return std::fprintf(stderr, "never reached:%s\n", missed.c_str()), days >= Fortnight && !isRough;
}
