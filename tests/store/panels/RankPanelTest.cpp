/*
 * Checks the download of small pictures from the web and the leaderboard panel that shows them
 * beside its rows. A little server on a thread of its own hands out canned answers, good and bad,
 * or leaves a request hanging. The panel's tests play the device's part: they open the board, pass
 * in the answers as callbacks and look at the rows, badges and texts that result. Downloads run by
 * the real clock while the game runs by its frames, so a test that waits for a picture has to let
 * both go on.
 */
#include "game/store/panels/RankPanel.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include "engine/render/Texture.h"
#include "engine/render/WebPicture.h"
#include "game/missions/rules/PlatformReports.h"
#include "tests/store/Customer.h"

namespace {
/// A web server on this machine. A path that it has no page for is never answered.
class AvatarServer {
public:
	// The port is left at zero, so the system picks a free one. getsockname reads it back into
	// address_, from which At builds its addresses.
	explicit AvatarServer(std::map<std::string, std::string> pages) {
		socklen_t size = sizeof address_;
		address_.sin_family = AF_INET;
		address_.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
		EXPECT_EQ(bind(socket_, reinterpret_cast<sockaddr*>(&address_), size), 0);
		getsockname(socket_, reinterpret_cast<sockaddr*>(&address_), &size);
		listen(socket_, 16);
		// The thread has its own copy of the pages, since the constructor's argument is gone when
		// it returns.
		thread_ = std::thread([this, pages] {
			for (int client; (client = accept(socket_, nullptr, nullptr)) >= 0;) {
				// Kept open even when no page matches. Closing it would be an answer of a kind,
				// and the client is meant to wait in vain.
				clients_.push_back(client);
				char request[1000] = {};
				recv(client, request, sizeof request - 1, 0);
				for (auto& [path, answer] : pages) {
					// The space after the path makes it match as a whole: "face" doesn't answer a
					// request for "faces".
					if (!std::string_view(request).starts_with("GET /" + path + " ")) continue;
					// The client may hang up in the middle of a long answer. Without MSG_NOSIGNAL
					// that could raise SIGPIPE and end the whole test program.
					send(client, answer.data(), answer.size(), MSG_NOSIGNAL);
					// The answers carry no length, so the end of the stream is what tells the
					// client that the body is complete.
					shutdown(client, SHUT_WR);
				}
			}
		});
	}
	~AvatarServer() {
		// The order matters: the shutdown makes accept fail and so ends the loop, the join leaves
		// clients_ to this thread alone, and only then are the sockets closed.
		shutdown(socket_, SHUT_RDWR);
		thread_.join();
		for (int client : clients_) close(client);
		close(socket_);
	}
	std::string At(const std::string& path) const {
		return "http://127.0.0.1:" + std::to_string(ntohs(address_.sin_port)) + "/" + path;
	}

	static std::string Page(const std::string& body) { return "HTTP/1.0 200 OK\r\n\r\n" + body; }
	// Two rows of four bytes a pixel make width * 8 bytes, 32 for a width of 4.
	static std::string Png(int width) { return Texture({width, 2}, std::vector<uint8_t>(size_t(width) * 8, 200)).Png(); }

private:
	int socket_ = socket(AF_INET, SOCK_STREAM, 0);
	sockaddr_in address_{};
	std::vector<int> clients_;
	std::thread thread_;
};

// A null for mine means that the player's own score is not sent. Whatever comes of the board, the
// waiting text must be gone at the end.
void OpenBoard(Customer& game, const char* board, const char* mine) {
	if (auto* open = game.world.Find<RankPanel>()) open->Close();
	RankPanel::ShowRankPanel();
	game.Play(0.3f);
	EXPECT_TRUE(game.Shows("One moment"));
	if (mine) game.Hear("callback_my_score_result", mine);
	game.HearOrWait("callback_leader_board_result", board);
	EXPECT_FALSE(game.Shows("One moment"));
}
} // namespace

TEST(WebPicture, TakesOnlyASmallPictureThatComesInTimeByHttp) {
	using S = AvatarServer;
	TempFolder files;
	// A real picture on the disk, so that a file address or a redirect to it can fail only because
	// it isn't http.
	files.Write("face.png", S::Png(4));
	// Each bad page breaks one rule: 65 pixels are one more than the 64 allowed, the spaces push a
	// good picture past 4000 bytes, and "gone" has a good picture under a bad status.
	S server({{"face", S::Page(S::Png(4))}, {"text", S::Page("<html>")}, {"wide", S::Page(S::Png(65))},
	    {"huge", S::Page(S::Png(4) + std::string(5000, ' '))}, {"cut", S::Page(S::Png(4).substr(0, 40))},
	    {"gone", "HTTP/1.0 404 Not Found\r\n\r\n" + S::Png(4)},
	    {"moved", "HTTP/1.0 302 Found\r\nLocation: file://" + files.path + "/face.png\r\n\r\n"}});
	auto widthAt = [](const std::string& address, float seconds = 20) {
		WebPicture picture(address, {.bytes = 4000, .seconds = seconds}, 64);
		while (!picture.IsDone()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
		// There is either a picture or an error, never both and never neither. A width of 0 stands
		// for no picture.
		EXPECT_EQ(picture.Error().empty(), picture.Picture() != nullptr);
		return picture.Picture() ? picture.Picture()->Size().x : 0;
	};
	EXPECT_EQ(widthAt(server.At("face")), 4);
	for (const char* path : {"text", "wide", "huge", "cut", "gone", "moved"}) EXPECT_EQ(widthAt(server.At(path)), 0) << path;
	EXPECT_EQ(widthAt(server.At("slow"), 0.05f), 0);
	EXPECT_EQ(widthAt("file://localhost" + files.path + "/face.png"), 0);
	// Declared after the server, it is destroyed first, while its request still hangs. Its
	// destructor must not wait out the hour.
	WebPicture dropped(server.At("slow"), {.seconds = 3600}, 64); // the test ends all the same
}

TEST(Leaderboard, ShowsTheScoreThatWasSubmitted) {
	TempFolder saves;
	{
		Customer game(saves);
		// Unlocked in a run of its own, so that the second start finds the building in the save.
		BuilderGameData::Instance().Unlock(BuilderItemType::BuildingPotato);
	}
	Customer game(saves);
	Villager villager(game.world, game.pilot);
	ASSERT_EQ(villager.Enter("Potato", "Rank"), "");
	EXPECT_TRUE(game.Shows("Nobody is on the board yet."));
	game.Press({"RankPanel/Window/Close"});
	GameData::Instance()->SetPotatoMaxWaveEasy(7); // an easy run doesn't count
	ASSERT_EQ(villager.Enter("Potato", "Rank"), "");
	EXPECT_TRUE(game.Shows("best on normal, in waves: 0") && !game.Shows("Nobody"));
	game.Press({"RankPanel/Window/Close"});
	LeaderboardManager::Instance()->SubmitScore(23);
	ASSERT_EQ(villager.Enter("Potato", "Rank"), "");
	EXPECT_TRUE(game.Shows("Wave 23") && !game.Shows("Nobody"));
}

TEST(Leaderboard, ShowsWhatCanBeReadOfAnAnswer) {
	TempFolder saves;
	Customer game(saves);
	game.SilenceTheDevice();
	// Names the badge that is lit on each row, in the order of the rows, so one string shows both
	// which entries were kept and how they were ranked.
	auto badges = [&] {
		std::string names;
		for (RankItem* row : game.world.FindAll<RankItem>())
			for (const char* badge : {"First", "Second", "Third", "Other"})
				if (row->object->Find(badge)->IsActive()) names += badge + std::string(" ");
		return names;
	};
	// Ranks 1, "2", 3, 4 and 17 can be read; "x" and the bare 5 are dropped. The player's own row
	// comes last with rank 2, hence the second "Second". Tags and braces in a name or score must
	// appear as plain text.
	const char* board = R"([{"rank":1,"nickname":"<size=900>Ann","score":"{1}"},{"rank":"2","nickname":7,"score":[1]},
		{"rank":3},{"rank":"x"},5,{"rank":4},{"rank":17}])";
	OpenBoard(game, board, R"([{"rank":2,"nickname":"Me","score":9}])");
	EXPECT_EQ(badges(), "First Second Third Other Other Second ");
	EXPECT_TRUE(game.Shows("<size=900>Ann") && game.Shows("Wave {1}") && game.Shows("Wave 9"));
	// An answer cut short, one that is no list, one without a valid rank, and none at all.
	for (const char* broken : {R"([{"rank":1,"nick)", R"({"rank":1})", R"([{"rank":0}])", (const char*)nullptr}) {
		OpenBoard(game, broken, broken ? "[]" : nullptr);
		// A good board that comes after the failure must not fill the panel any more.
		game.Hear("callback_leader_board_result", board); // late
		EXPECT_TRUE(game.Shows("can't be reached"));
		EXPECT_EQ(badges(), "");
	}
}

TEST(Leaderboard, ARowShowsItsAvatarUntilItIsReused) {
	AvatarServer server({{"face", AvatarServer::Page(AvatarServer::Png(4))}});
	TempFolder saves;
	Customer game(saves);
	game.SilenceTheDevice();
	auto open = [&](const char* avatar) {
		OpenBoard(game, (R"([{"rank":1,"nickname":"Ann","avatar":")" + server.At(avatar) + "\"}]").c_str(), "");
	};
	// At its native size the image is as wide as its picture, so the width tells the downloaded
	// face, 4 wide, from the plain one.
	auto width = [&] {
		auto* avatar = game.Widget("Row1/Avatar")->GetComponent<Image>();
		avatar->SetNativeSize();
		return avatar->GetRect()->Size().x;
	};
	open("slow");
	float plain = width();
	open("face");
	// The download needs real time and the panel needs frames to take it over, so each try gives
	// both, for some 10 s at most.
	for (int tries = 0; tries < 2000 && width() == plain; tries++) {
		std::this_thread::sleep_for(std::chrono::milliseconds(5));
		game.Play(0.02f);
	}
	EXPECT_EQ(width(), 4);
	// The row had the face before. With an avatar that never arrives it must go back to the plain
	// picture instead of keeping the old one.
	open("slow");
	EXPECT_EQ(width(), plain);
}
