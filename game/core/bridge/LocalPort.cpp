// A computer in place of a phone: its adverts, store, cloud, pages and leaderboard are played here, and what they remember
// lies in "Device" in the data folder. A build for a phone replaces this file, and nothing else.
#include <filesystem>
#include <fstream>
#include <random>

#include "engine/core/File.h"
#include "engine/core/JsonValue.h"
#include "engine/core/KeptJson.h"
#include "engine/input/InputAction.h"
#include "engine/render/Texture.h"
#include "engine/ui/Graphic.h"
#include "game/core/bridge/FingerprintOf.h"
#include "game/core/bridge/NativePort.h"
#include "game/core/bridge/OpenGiftCodes.h"
#include "game/core/bridge/VTApplication.h"
#include "game/core/bridge/WaittingDialog.h"
#include "game/core/save/GamePlayerPrefs.h"
#include "game/core/util/Numbers.h"
#include "game/data/tables/EconomyTables.h"

namespace {
constexpr int SystemVersion = 34; // as able as a current phone
constexpr uintmax_t LargestLog = 1 << 20; // bytes; then it becomes the one older log
constexpr int UnknownCode = 1001, UsedCode = 1002;

// ---- Screens

/// A screen of the device. It outlives scenes and ends with a yes or a no.
class DeviceScreen : public ScreenCover {
	COMPONENT(DeviceScreen, ScreenCover)

public:
	std::function<void(bool yes)> onEnd;
	void Agree() { End(true); }
	void Leave() { End(false); }

protected:
	void OnStart() override {
		back.started.Add(this, [this](const InputContext&) { Leave(); });
		back.Enable();
	}

private:
	void End(bool yes) {
		if (!onEnd) return;
		object->SetActive(false);
		world->Destroy(object);
		std::exchange(onEnd, {})(yes);
	}
	InputAction back;
	FIELDS(back)
	OPERATIONS(Agree, Leave)
};
REGISTER_COMPONENT(DeviceScreen)

/// Plays for some seconds and then closes by itself; who leaves earlier has not watched it.
class AdvertScreen : public DeviceScreen {
	COMPONENT(AdvertScreen, DeviceScreen)

public:
	bool isRewarded = true;

private:
	void OnUpdate(float) override {
		played_ += world->time.realDelta;
		if (played_ >= length) return Agree();
		progress->fill = played_ / length;
		std::string text = StringTemplate::TextOf(isRewarded ? "Device:RewardIn" : "Device:EndsIn");
		countdown->SetText(FillText(text, {int(std::ceil(length - played_))}));
	}
	float length = 6; // s
	Needed<Image> progress;
	Needed<Text> countdown;
	FIELDS(length, progress, countdown)
	float played_ = 0;
};
REGISTER_COMPONENT(AdvertScreen)

/// What is used up is delivered once; everything else belongs to the player for good.
bool IsUsedUp(const ShopTemplate& product) { return product.connectKey.empty(); }
std::string TitleOf(const ShopTemplate& product) { return StringTemplate::TextOf("Product:" + product.id); }
std::string PriceOf(const ShopTemplate& product) { return "$" + NumberText(product.discountPrice, 2); }

/// What comes with a product, a line each.
std::vector<std::string> ContentsOf(const ShopTemplate& product) {
	if (auto pack = IapResTemplate::Tem(product.id)) return {FillText(StringTemplate::TextOf("Device:Cards"), {pack->resNumber})};
	std::vector<std::string> lines;
	for (auto& row : IapTemplate::Dic())
		if (row->desc && !IsUsedUp(product) && row->iapkey.find(product.connectKey) != std::string::npos)
			lines.push_back(row->desc->text);
	return lines;
}
std::string Joined(const std::vector<std::string>& lines, const std::string& before, const std::string& between) {
	std::string text;
	for (const std::string& line : lines) text += (text.empty() ? "" : between) + before + line;
	return text;
}

/// Asks whether the player wants to buy.
class PurchaseScreen : public DeviceScreen {
	COMPONENT(PurchaseScreen, DeviceScreen)

public:
	void Offer(const ShopTemplate& product) {
		title->SetText(TitleOf(product));
		price->SetText(PriceOf(product));
		contents->SetText(Joined(ContentsOf(product), "<sprite=Check> ", "\n"));
		for (auto& [part, picture] : icons)
			if (product.id.find(part) != std::string::npos) icon->SetPicture(picture.Path());
	}

private:
	Needed<Text> title, price, contents;
	Needed<Image> icon;
	std::map<std::string, Asset<Texture>> icons; // by a part of the product's name
	FIELDS(title, price, contents, icon, icons)
};
REGISTER_COMPONENT(PurchaseScreen)

/// Something to read.
class PageScreen : public DeviceScreen {
	COMPONENT(PageScreen, DeviceScreen)

public:
	void Show(const std::string& page) {
		title->SetText(StringTemplate::TextOf("Page:" + page));
		text->SetText(Replaced(StringTemplate::TextOf("PageText:" + page), "/n", "\n"));
		onEnd = [](bool) {};
	}

private:
	Needed<Text> title, text;
	FIELDS(title, text)
};
REGISTER_COMPONENT(PageScreen)

// ---- What the device remembers and answers

struct Gift {
	std::string name;
	int number = 0;
	FIELDS(name, number)
};
using GiftCodes = std::map<std::string, std::vector<Gift>>;

/// The gift codes that a new device knows.
class LocalGiftCodes : public DataAsset {
	DATA_ASSET(LocalGiftCodes, DataAsset)

public:
	GiftCodes codes;
	FIELDS(codes)

private:
	void OnLoad() override {
		for (auto& [code, gifts] : codes)
			for (const Gift& gift : gifts)
				if (!FromText<GameConstant::ResType>(gift.name)) Fault(code + ": '" + gift.name + "' is no ResType");
	}
};
REGISTER_DATA_ASSET(LocalGiftCodes)

struct GiftReply {
	std::string activity_id, c_sign, content;
	std::vector<Gift> content_obj;
	std::map<std::string, int> custom;
	int error = 0;
	std::string message, nonce_str, sign;
	bool success = false;
	long long timestamp = 0;
	FIELDS(activity_id, c_sign, content, content_obj, custom, error, message, nonce_str, sign, success, timestamp)
};
struct RankEntry {
	int rank = 1;
	std::string nickname;
	int score = 0;
	FIELDS(rank, nickname, score)
};

struct DeviceState {
	std::string udid;
	std::map<std::string, std::string> remote; // the makers' switches: "CanAdsByRemote": "false"
	std::vector<std::string> owned; // products, for good
	std::vector<std::string> owed; // receipts: paid, but the game has not heard of it yet
	GiftCodes giftCodes; // besides the shipped ones
	std::vector<std::string> usedCodes;
	std::vector<std::string> unheardCodes; // used, as they were typed, but the game has not booked the answer yet
	std::map<std::string, int> scores, achievements;
	bool startFromCloud = false;
	std::string download; // its number, which the save takes over with the copy
	/// What it noted later, while it couldn't read this.
	void Add(const DeviceState& later) {
		auto add = [](auto& list, const auto& more) {
			const auto known = list; // a debt that names only its product may stand there twice
			for (auto& entry : more)
				if (!std::ranges::count(known, entry)) list.push_back(entry);
		};
		auto raise = [](auto& counts, const auto& more) {
			for (auto& [name, count] : more) counts[name] = std::max(counts[name], count);
		};
		if (udid.empty()) udid = later.udid;
		for (auto& [name, value] : later.remote) remote[name] = value;
		for (auto& [code, gifts] : later.giftCodes) giftCodes[code] = gifts;
		add(owned, later.owned), add(owed, later.owed), add(usedCodes, later.usedCodes), add(unheardCodes, later.unheardCodes);
		raise(scores, later.scores), raise(achievements, later.achievements);
		startFromCloud |= later.startFromCloud;
		if (!later.download.empty()) download = later.download;
	}
	FIELDS(udid, remote, owned, owed, giftCodes, usedCodes, unheardCodes, scores, achievements, startFromCloud, download)
};

/// The copy in the cloud: a file of its own, which can be carried to another data folder.
struct CloudCopy {
	std::string summary, save;
	std::string checksum; // of the save
	FIELDS(summary, save, checksum)
};

/// A number that the computer's battery gives, in millionths of a unit or in percent; 0 without one.
double BatteryReading(const char* name) {
	std::error_code none;
	for (auto& supply : std::filesystem::directory_iterator("/sys/class/power_supply", none))
		if (supply.path().filename().string().starts_with("BAT"))
			return std::atof(TryReadFile((supply.path() / name).string()).value_or("").c_str());
	return 0;
}
/// The same for what some batteries tell in ampere and others in watt.
int ChargeReading(const char* ampere, const char* watt) {
	double volt = BatteryReading("voltage_now") / 1e6, charge = BatteryReading(ampere);
	return int(charge != 0 || volt == 0 ? charge : BatteryReading(watt) / volt);
}

/// Not from the world's chance, which a seed repeats.
std::string RandomHex(size_t digits) {
	std::random_device device;
	std::string text;
	while (text.size() < digits) text += "0123456789abcdef"[device() % 16];
	return text;
}
std::string NewReceipt(const std::string& product) { return product + NativePort::Separator + RandomHex(16); }
bool Has(const std::vector<std::string>& list, const std::string& entry) { return std::ranges::count(list, entry) > 0; }

class LocalPort : public NativePort {
public:
	LocalPort() {
		std::string path = PathOf("state.json");
		std::vector<std::string> found = path.empty() ? std::vector<std::string>() : ReadKeptJson(path);
		for (const std::string& json : found) {
			DeviceState known;
			if (!FromJsonText(known, json, path, Loading::Origin::Player)) MoveFileAside(path, "halfread");
			state_.Add(known);
		}
		if (found.size() > 1) Keep();
		SettleCodes(); // a game that had just booked one may have ended before this device noted it
		if (state_.startFromCloud) StartFromCloud();
	}

	Value Call(const std::string& method, const std::vector<Value>& arguments) override {
		if (method == "TapticImpact") return {};
		if (method == "GetBatteryProperty") return BatteryProperty(Argument<int>(arguments, 0));
		if (auto answer = Query(method, Argument<std::string>(arguments, 0))) return *answer;
		if (!Request(method, arguments)) Log(method, arguments);
		return {};
	}
	void Pump() override {
		for (auto& work : std::exchange(due_, {})) work();
		SettleDebts();
		if (!state_.unheardCodes.empty() && GamePlayerPrefs::IsSaved()) SettleCodes();
	}
	bool IsOnScreen() const override { return screen_; }

private:
	template <class T>
	static T Argument(const std::vector<Value>& arguments, size_t i) {
		const T* value = i < arguments.size() ? std::get_if<T>(&arguments[i]) : nullptr;
		return value ? *value : T{};
	}

	static int BatteryProperty(int number) {
		switch (number) {
			case 1: return ChargeReading("charge_now", "energy_now");
			case 2: return ChargeReading("current_now", "power_now");
			case 4: return int(BatteryReading("capacity"));
		}
		return 0;
	}

	std::optional<Value> Query(const std::string& method, const std::string& key) {
		if (method == "GetAndroidSDKVersion") return SystemVersion;
		if (method == "GetBatteryVoltage") return int(BatteryReading("voltage_now") / 1000);
		if (method == "GetChannel") return std::string("android_googleplay");
		if (method == "GetUDID") return Udid();
		if (method == "GetRemoteValueString") return state_.remote.contains(key) ? state_.remote[key] : "";
		if (method.ends_with("AdAvailableForTag")) return !screen_;
		if (method == "IsIapSupported" || method.starts_with("Enable")) return true;
		if (method == "IsNeedShowPrivacy" || method == "IsNeedShowAntiAddiction") return true;
		if (method.starts_with("Is")) return false; // it has no account, mail or boards of its own
		return {};
	}

	/// False for what it only takes note of.
	bool Request(const std::string& method, const std::vector<Value>& arguments) {
		using Handler = void (*)(LocalPort&, const std::string& text, int number);
		using P = LocalPort&;
		using T = const std::string&;
		static const std::map<std::string_view, Handler> handlers = {
		    {"QuitApp", [](P p, T, int) { p.world_.Quit(); }},
		    {"ShowIncentivizedAdForTag", [](P p, T tag, int) { p.ShowAdvert(tag, true); }},
		    {"ShowInterstitialAdForTag", [](P p, T tag, int) { p.ShowAdvert(tag, false); }},
		    {"ShowStaticInterstitialAdForTag", [](P p, T tag, int) { p.ShowAdvert(tag, false); }},
		    {"SyncNetIapProducts", [](P p, T list, int) { p.due_.push_back([&p, list] { p.OpenStore(list); }); }},
		    {"RequestBuy", [](P p, T product, int) { p.Offer(product); }},
		    {"CheckSubscriptionStatus", [](P p, T, int) { p.Post("callback_subscription", "0"); }},
		    {"RegisterLocalNotification", [](P p, T, int) { p.Post("callback_registerNotificationResult", "0"); }},
		    {"UploadGameFileToCloud", [](P p, T summary, int) { p.Upload(summary); }},
		    {"LoadCloudGameFile", [](P p, T, int) { p.Post("callback_load_cloud_file_Result", p.ReadCloud().summary); }},
		    {"DownloadCloudGameFile", [](P p, T, int) { p.Download(); }},
		    {"ShowPrivacy", [](P p, T, int page) { p.ShowPage(ToText(VTApplication::PrivacyType(page))); }},
		    {"ShowAntiAddction", [](P p, T, int) { p.ShowPage("AntiAddiction"); }},
		    {"SendGiftCode", [](P p, T code, int) { p.Post("callback_gift_code_result", ToJsonText(p.Redeem(code))); }},
		    {"ShowLeaderBoard", [](P p, T board, int) { p.Post("callback_leader_board_result", p.Ranking(board)); }},
		    {"ShowMyScore", [](P p, T board, int) { p.Post("callback_my_score_result", p.Ranking(board)); }},
		    {"SubmitScore", [](P p, T board, int score) { p.SubmitScore(board, score); }},
		    {"ReachAchievement", [](P p, T id, int) { p.SetSteps(id, 1); }},
		    {"SetSteps", [](P p, T id, int steps) { p.SetSteps(id, steps); }},
		    {"AddSteps", [](P p, T id, int steps) { p.SetSteps(id, p.state_.achievements[id] + steps); }},
		};
		auto handler = handlers.find(method);
		if (handler == handlers.end()) return false;
		handler->second(*this, Argument<std::string>(arguments, 0), Argument<int>(arguments, arguments.size() - 1));
		return true;
	}

	void Post(std::string message, std::string text = "") {
		due_.push_back([this, message, text] { send(message, text); });
	}

	// --- Files
	std::string PathOf(const char* file) const {
		return world_.options.dataDir.empty() ? "" : world_.options.dataDir + "/Device/" + file;
	}
	bool Keep() { return world_.options.dataDir.empty() || TryReplaceFile(PathOf("state.json"), ToJsonText(state_)); }

	std::string Udid() {
		if (state_.udid.empty()) state_.udid = RandomHex(32), Keep();
		return state_.udid;
	}

	void Log(const std::string& method, const std::vector<Value>& arguments) {
		std::filesystem::path path = PathOf("analytics.log");
		if (path.empty()) return;
		if (!log_.is_open()) {
			std::error_code none;
			std::filesystem::create_directories(path.parent_path(), none);
			if (std::filesystem::file_size(path, none) > LargestLog && !none)
				std::filesystem::rename(path, PathOf("analytics.old.log"), none);
			log_.open(path, std::ios::app);
		}
		log_ << int64_t(world_.options.deviceClock()) << '\t' << method;
		auto write = [this](const auto& value) {
			if constexpr (requires { log_ << value; }) log_ << '\t' << value;
		};
		for (const Value& argument : arguments) std::visit(write, argument);
		log_ << std::endl;
	}

	// --- Screens; null while another one is open
	template <class Screen>
	Screen* Open(const char* path) {
		SceneObject* object = screen_ ? nullptr : world_.Instantiate(path);
		if (!object) return nullptr;
		world_.KeepAcrossScenes(object);
		screen_ = object;
		return object->GetComponent<Screen>();
	}

	void ShowPage(const std::string& page) {
		if (auto* screen = Open<PageScreen>("Prefabs/Device/Page")) screen->Show(page);
	}

	void ShowAdvert(const std::string& tag, bool isRewarded) {
		auto* advert = Open<AdvertScreen>("Prefabs/Device/Advert");
		if (!advert) return;
		Post("callback_didShowAdWithTag", tag);
		advert->isRewarded = isRewarded;
		advert->onEnd = [this, tag, isRewarded](bool watched) {
			if (isRewarded) Post(watched ? "callback_didCompleteAdWithTag" : "callback_didFailToCompleteAdWithTag", tag);
			Post("callback_didHideAdWithTag", tag);
		};
	}

	// --- The store
	/// Tells its prices, then all that the player has and is still owed.
	void OpenStore(const std::string& identifiers) {
		std::string answer;
		for (std::string_view identifier : TableField::Cut(identifiers, Separator))
			if (auto product = ShopTemplate::Tem(identifier))
				for (auto& piece : {product->key, PriceOf(*product), TitleOf(*product), Joined(ContentsOf(*product), "", "; ")})
					answer += piece + Separator;
		send("callback_updateProductIdentifiers", answer);
		for (const std::string& product : std::vector(state_.owned)) send("callback_restoreTransaction", product);
		if (NumberDebts())
			for (const std::string& receipt : std::vector(state_.owed)) Deliver("callback_restoreTransaction", receipt);
		send("callback_restoreFinished", "");
	}
	/// A debt that names only its product gets a receipt, so that the game can tell two of them apart. False when that
	/// can't be kept: the next start would make other ones, and pay again.
	bool NumberDebts() {
		std::vector<std::string> before = state_.owed;
		for (std::string& debt : state_.owed)
			if (debt.find(Separator) == debt.npos) debt = NewReceipt(debt);
		if (state_.owed == before || Keep()) return true;
		state_.owed = before;
		return false;
	}
	void Offer(const std::string& identifier) {
		auto product = ShopTemplate::Tem(identifier);
		if (!product) return Post("callback_failedTransaction");
		if (Has(state_.owned, identifier)) return PostReceipt(NewReceipt(identifier)); // nobody pays twice
		if (screen_ && screen_->GetComponent<PurchaseScreen>()) { // the new request takes the place of the old one
			world_.Destroy(screen_);
			std::exchange(screen_, {})->SetActive(false);
		}
		auto* sheet = Open<PurchaseScreen>("Prefabs/Device/Purchase");
		if (!sheet) return Post("callback_failedTransaction");
		sheet->Offer(*product);
		sheet->onEnd = [this, product](bool yes) {
			if (!yes || !Pay(*product)) Post("callback_failedTransaction");
		};
	}
	bool Pay(const ShopTemplate& product) {
		std::string receipt = NewReceipt(product.key);
		auto& list = IsUsedUp(product) ? state_.owed : state_.owned;
		list.push_back(IsUsedUp(product) ? receipt : product.key);
		if (!Keep()) return list.pop_back(), false;
		PostReceipt(receipt);
		return true;
	}
	void PostReceipt(const std::string& receipt) {
		due_.push_back([this, receipt] { Deliver("callback_completeTransaction", receipt); });
	}
	void Deliver(const std::string& message, const std::string& receipt) {
		send(message, receipt);
		if (Has(state_.owed, receipt)) delivered_.push_back(receipt);
		SettleDebts();
	}
	/// A debt ends only when the save that holds its goods is on the disk.
	void SettleDebts() {
		if (delivered_.empty() || !GamePlayerPrefs::IsSaved()) return;
		for (const std::string& receipt : std::exchange(delivered_, {})) std::erase(state_.owed, receipt);
		Keep();
	}

	// --- The cloud
	void Upload(const std::string& summary) {
		std::string save = GamePlayerPrefs::ToJson(), path = PathOf("cloud.json");
		bool kept = !path.empty() && TryReplaceFile(path, ToJsonText(CloudCopy{summary, save, FingerprintOf(save)}));
		Post("callback_upload_cloud_file_Result", kept ? "1" : "0");
	}
	/// A damaged copy has no save.
	CloudCopy ReadCloud() const {
		JsonValue file = JsonValue::Parse(TryReadFile(PathOf("cloud.json")).value_or(""));
		CloudCopy copy{file["summary"].Text(), file["save"].Text(), file["checksum"].Text()};
		if (copy.checksum != FingerprintOf(copy.save)) copy.save.clear();
		return copy;
	}
	/// The running game would write over the copy, so it takes the save's place at the next start.
	void Download() {
		state_.startFromCloud = !ReadCloud().save.empty();
		state_.download = RandomHex(16);
		if (state_.startFromCloud) state_.startFromCloud = Keep();
		Post("callback_download_cloud_file_Result", state_.startFromCloud ? "1" : "0");
	}
	/// Once: a save that has the download's number comes from it, even if this device could not note that.
	void StartFromCloud() {
		std::string save = ReadCloud().save;
		bool isTaken = !state_.download.empty() && GamePlayerPrefs::GetString("FromCloud") == state_.download;
		state_.startFromCloud = !isTaken && !save.empty() && GamePlayerPrefs::Serialize(save);
		if (state_.startFromCloud) {
			GamePlayerPrefs::SetString("FromCloud", state_.download);
			GamePlayerPrefs::SaveImmediate();
			state_.startFromCloud = !GamePlayerPrefs::IsSaved();
		}
		Keep();
	}

	// --- Gift codes
	GiftReply Redeem(const std::string& typed) {
		GiftCodes known = state_.giftCodes;
		known.merge(GiftCodes(OneAsset<LocalGiftCodes>("Config/LocalGiftCodes").codes));
		auto plain = [](std::string text) {
			std::erase(text, ' ');
			for (char& c : text) c = char(std::toupper(uint8_t(c)));
			return text;
		};
		auto meant = std::ranges::find_if(known, [&](const auto& entry) { return plain(entry.first) == plain(typed); });
		std::string code = meant == known.end() ? typed : meant->first;
		if (!known.contains(code) && world_.options.developer) return Granted({{"Skin", 101}, {"Screw", 100}});
		if (!known.contains(code)) return Refused(UnknownCode, "Device:UnknownCode");
		bool isAskedAgain = Has(state_.unheardCodes, typed);
		if (Has(state_.usedCodes, code) && !isAskedAgain) return Refused(UsedCode, "Device:UsedCode");
		if (isAskedAgain) return Granted(known[code]);
		state_.usedCodes.push_back(code);
		state_.unheardCodes.push_back(typed);
		if (Keep()) return Granted(known[code]);
		state_.usedCodes.pop_back();
		state_.unheardCodes.pop_back();
		return {}; // or it would be good once more
	}
	/// The game's save must be on the disk as it is.
	void SettleCodes() {
		if (std::erase_if(state_.unheardCodes, [](auto& code) { return !OpenGiftCodes::Instance().Has(code); })) Keep();
	}
	GiftReply Granted(const std::vector<Gift>& gifts) const {
		return {"local", RandomHex(40), ToJsonText(gifts), gifts, {}, 0, "", RandomHex(5), RandomHex(40), true,
		    (long long)world_.options.deviceClock()};
	}
	static GiftReply Refused(int error, const char* textKey) {
		GiftReply reply;
		reply.error = error;
		reply.message = " " + StringTemplate::TextOf(textKey); // it is shown right behind the number
		return reply;
	}

	// --- Boards, on which the player is alone
	std::string Ranking(const std::string& board) {
		if (!state_.scores.contains(board)) return "";
		return ToJsonText(std::vector<RankEntry>{{1, StringTemplate::TextOf("Device:You"), state_.scores[board]}});
	}
	void SubmitScore(const std::string& board, int score) {
		state_.scores[board] = std::max(state_.scores[board], score);
		Post("callback_submit_score_result", Keep() ? "1" : "0");
	}
	void SetSteps(const std::string& id, int steps) {
		if (steps <= state_.achievements[id]) return;
		state_.achievements[id] = steps;
		Keep();
	}

	World& world_ = *World::Current();
	DeviceState state_;
	std::vector<std::function<void()>> due_;
	std::vector<std::string> delivered_; // still owed, since the game has not saved them yet
	Ref<SceneObject> screen_;
	std::ofstream log_;
};
} // namespace

std::unique_ptr<NativePort> NativePort::Make() { return std::make_unique<LocalPort>(); }
