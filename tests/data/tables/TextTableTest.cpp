/*
 * Feeds tables written as plain strings to the table classes and compares rows, lookups and error
 * messages with what is expected. In these strings %-% parts the rows and %^% the fields, with the
 * key as first field. SetSerializeCsv fills the table that belongs to a type, Tem fetches one row
 * by its key and Lis a list of rows, while faults gather as text in world.errors. The later tests
 * start whole worlds over small content folders, to see which faults the start itself reports and
 * which need CheckContent.
 */
#include <gtest/gtest.h>

#include "engine/app/App.h"
#include "engine/app/Check.h"
#include "game/data/tables/EconomyTables.h"
#include "game/data/tables/StageTables.h"
#include "tests/Content.h"

namespace {
// With the key in front a row has five fields, which is the number the messages below speak of.
struct SampleTable : TextTable<SampleTable> {
	int count = 0;
	float share = 0;
	bool open = false;
	std::vector<StringTemplate::Row> descList;
	TABLE(SampleTable, count, share, open, descList)
};

/// Reads tables that a test writes itself; the game's own stay out of it.
class TextTables : public testing::Test {
protected:
	World world{{}};
	std::string lastError() const { return world.errors.empty() ? "" : world.errors.back(); }
	// The order matters: Initialize fills world.errors with the missing tables, so the list is
	// emptied last and lastError() sees only what a test causes. The three texts differ just in
	// how their keys begin, for the search by beginning.
	TextTables() {
		ConfigManager::Initialize(); // names all missing tables
		StringTemplate::SetSerializeCsv("Tip:AD%^%Watch%-%Tip%^%plain%-%Tips:AD%^%other");
		world.errors.clear();
	}
	// Puts the text into the count column of a one-row table, so that it passes through the same
	// parser as real data. The field must not contain a separator, or the columns shift.
	static int CountOf(const std::string& field) {
		SampleTable::SetSerializeCsv("a%^%" + field + "%^%0%^%%^%");
		return SampleTable::Tem("a")->count;
	}
};
} // namespace

TEST_F(TextTables, NumbersFollowOneGrammarWhateverTheLocale) {
	// German writes the decimal point as a comma, so a parser that followed the C locale would
	// read "1,5" as one and a half. Where the system lacks this locale the call changes nothing.
	std::setlocale(LC_ALL, "de_DE.UTF-8");
	// A comma only groups digits, brackets or a minus at either end negate, and an exponent is
	// allowed if the result is whole. What is no whole number or does not fit an int gives 0, as
	// 7.5 and 3000000000 do. The smallest int is written as a difference because 2147483648 is
	// itself too large for an int literal.
	const std::pair<const char*, int> cases[] = {{" 7 ", 7}, {"7.0", 7}, {"7.5", 0}, {"1,000", 1000}, {"(5)", -5}, {"5-", -5},
	    {"-5", -5}, {"+5", 5}, {"1e3", 1000}, {"1E+3", 1000}, {"abc", 0}, {"", 0}, {"--", 0}, {"3000000000", 0},
	    {"2147483647", 2147483647}, {"-2147483648", -2147483647 - 1}, {"1e999", 0}, {"5 5", 0}, {",5", 0}};
	for (auto& [text, value] : cases) EXPECT_EQ(CountOf(text), value) << "'" << text << "'";
	// Row b shows the comma as a grouping sign again: "1,5" becomes 15. Its "1" does not count as
	// true, whereas " TRUE " does in spite of blanks and capitals.
	SampleTable::SetSerializeCsv("a%^%0%^%1.5%^% TRUE %^%%-%b%^%0%^%1,5%^%1%^%");
	EXPECT_EQ(SampleTable::Tem("a")->share, 1.5f);
	EXPECT_TRUE(SampleTable::Tem("a")->open);
	EXPECT_EQ(SampleTable::Tem("b")->share, 15);
	EXPECT_FALSE(SampleTable::Tem("b")->open);
	// The locale belongs to the whole process, so it is put back for the tests that follow.
	std::setlocale(LC_ALL, "C");
}

TEST_F(TextTables, RowsAreFoundByKeyAndByBeginning) {
	// The beginning is matched by whole parts between colons: "a" finds "a:3" and "a:30" but not
	// "ab", and "a" with 3 finds "a:3" but not "a:30". The lists keep the order of the text.
	SampleTable::SetSerializeCsv("a:3%^%1%^%%^%%^%%-%a%^%2%^%%^%%^%%-%a:30%^%3%^%%^%%^%%-%ab%^%4%^%%^%%^%");
	EXPECT_EQ(SampleTable::Tem("a", 3), SampleTable::Tem("a:3"));
	EXPECT_EQ(SampleTable::Tem("a", 4), nullptr);
	auto keys = [](const auto& rows) {
		std::string all;
		for (auto& row : rows) all += row->key + " ";
		return all;
	};
	EXPECT_EQ(keys(SampleTable::Lis()), "a:3 a a:30 ab ");
	EXPECT_EQ(keys(SampleTable::Lis("a")), "a:3 a a:30 ");
	EXPECT_EQ(keys(SampleTable::Lis("a", 3)), "a:3 ");
	EXPECT_EQ(keys(StringTemplate::Lis("Tip")), "Tip:AD Tip ");
}

TEST_F(TextTables, AFaultyRecordEndsTheTableWithAMessage) {
	// Rows before the fault stay and those after it are not read, hence one row in each case. A
	// separator at the very end begins an empty row, whose key is '' and which has one field. Of
	// two rows with the same key the first one stays, so count is 1 and not 2.
	const std::pair<const char*, const char*> cases[] = {
	    {"a%^%1%^%%^%%^%%-%", "'': has 1 of 5 fields"},
	    {"a%^%1%^%%^%%^%%-%b%^%1%-%c%^%1%^%%^%%^%", "'b': has 2 of 5 fields"},
	    {"a%^%1%^%%^%%^%%-%a%^%2%^%%^%%^%%-%c%^%1%^%%^%%^%", "'a': is there twice"},
	};
	for (auto& [text, message] : cases) {
		SampleTable::SetSerializeCsv(text);
		EXPECT_EQ(SampleTable::Dic().size(), 1u);
		EXPECT_EQ(SampleTable::Tem("a")->count, 1);
		EXPECT_EQ(lastError(), std::string("tables/SampleTable: row ") + message);
	}
}

TEST_F(TextTables, ReferencesKeepTheirPlaces) {
	// Blank entries of the list are dropped, but an unknown key keeps its place as a null pointer.
	// Four entries thus become two: the text and a null.
	SampleTable::SetSerializeCsv("a%^%1%^%%^%%^%,Tip:AD,,Tip:Nope");
	auto row = SampleTable::Tem("a");
	ASSERT_EQ(row->descList.size(), 2u);
	EXPECT_EQ(row->descList[0]->text, "Watch");
	EXPECT_EQ(row->descList[1], nullptr);
	StringTemplate::SetSerializeCsv("Tip:AD%^%看");
	EXPECT_EQ(StringTemplate::Tem("Tip:AD")->text, "看");
	EXPECT_EQ(row->descList[0]->text, "Watch") << "a row that is held stays as it was";
}

TEST_F(TextTables, ReadsAnythingWithoutACrash) {
	const std::string whole = "a%^%1%^%2.5%^%true%^%Tip:AD,Tip%-%b%^%(1,000)%^%1e9%^%x%^%%-%c%^%7%^%%^%%^%Tip";
	// The zero byte needs the constructor with a count, since a literal "\0" would end at once and
	// give an empty string.
	const std::string pieces[] = {"%-%", "%^%", "%", "-", "^", "(", ")", "e", ".", ",", "9", "\xff", std::string(1, '\0')};
	for (int i = 0; i < 5000; i++) {
		// Cuts the text at a random length and then inserts up to five pieces. Int leaves out its
		// upper bound, hence the + 1 here and the bare size for the index into pieces, while
		// Inclusive may also insert at the very end.
		std::string text = whole.substr(0, size_t(world.random.Int(0, int(whole.size()) + 1)));
		for (int n = world.random.Int(0, 6); n > 0; n--)
			text.insert(
			    size_t(world.random.Inclusive(0, int(text.size()))), pieces[size_t(world.random.Int(0, int(std::size(pieces))))]);
		SampleTable::SetSerializeCsv(text);
		// The whole text has three rows and there are at most five insertions, so the limit leaves
		// two new rows for each: 3 + 2 * 5 = 13.
		EXPECT_LE(SampleTable::Lis().size(), 13u);
	}
}

TEST_F(TextTables, AnUnknownMemberIsNamed) {
	// A name the enum does not know becomes None and is reported, but the row remains.
	PressureRewardsTemplate::SetSerializeCsv("1:1%^%Diamond%^%20%-%1:2%^%Silver%^%5");
	EXPECT_EQ(PressureRewardsTemplate::Tem(1, 1)->resType, GameConstant::ResType::Diamond);
	EXPECT_EQ(PressureRewardsTemplate::Tem("1:2")->resType, GameConstant::ResType::None);
	EXPECT_EQ(lastError(), "tables/PressureRewardsTemplate: row '1:2': resType: there is no ResType 'Silver'");

	// Unreadable entries of a number list are dropped, so 1|||5|||x gives 1 and 5. Row 2 gives its
	// type as the number 3 instead of a name.
	TalentUnlockTemplate::SetSerializeCsv(
	    "1%^%Dodge%^%1|||5|||x%^%True%^%Tip:AD%^%Tip:Nope%^%1%^%f_percent%-%2%^%3%^%2%^%%^%%^%%^%%^%");
	auto row = TalentUnlockTemplate::Tem(1);
	EXPECT_EQ(row->en_TalentType, TalentType::Dodge);
	EXPECT_EQ(row->UnlockTime, (std::vector<int>{1, 5}));
	EXPECT_EQ(row->Name->text, "Watch");
	EXPECT_EQ(row->Tips, nullptr);
	EXPECT_EQ(lastError(),
	    "tables/TalentUnlockTemplate: row '1': Tips: there is no text 'Tip:Nope' (TalentUnlockTemplate 表的 "
	    "Tips列找不到对应Tip:NopeKey)");
	EXPECT_EQ(TalentUnlockTemplate::Tem(2)->en_TalentType, TalentType::CritRate);
}

TEST(VisibleTexts, AreJoinedFromAllFilesInBothLanguages) {
	Content content{{"texts/farm.txt", "# Farm\nFarm:Hi | Hello, {0} | 你好，{0}\n\nFarm:Odd | only English\n"},
	    {"texts/shop.txt", "Shop:Buy | Buy {0} | 买\nFarm:Hi | again | 又来\n"}};
	World world(content.Options());
	EXPECT_EQ(
	    ConfigManager::GetConfigText("StringTemplate"), "Farm:Hi%^%Hello, {0}%-%Farm:Odd%^%only English%-%Shop:Buy%^%Buy {0}");
	EXPECT_EQ(world.errors,
	    (std::vector<std::string>{content.Name("texts/farm.txt") + ": line 4: expected 'key | English | Chinese'",
	        content.Name("texts/shop.txt") + ": line 1: the two languages ask for different values",
	        content.Name("texts/shop.txt") + ": line 2: 'Farm:Hi' stands in texts/farm, line 2 already"}));
	EXPECT_EQ(
	    ConfigManager::GetConfigText("StringTemplate_Chinese"), "Farm:Hi%^%你好，{0}%-%Farm:Odd%^%only English%-%Shop:Buy%^%买");
}

TEST(FaultyTables, AreNamedAtTheStartAndByTheCheck) {
	Content content{{"tables/StageTemplate.txt", ""}, {"tables/EnemyExpTemplate.txt", "1"},
	    {"tables/SoundTemplate.txt", "Bang%^%Audio/None%^%0%^%1%^%False"}};
	std::vector<std::string> faults = {
	    "tables: there is no StageTemplate", content.Name("tables/EnemyExpTemplate.txt") + ": row '1': has 1 of 2 fields"};
	// The test's folder comes after the game's, and its three tables take the place of the game's
	// own.
	World::Options options{.assets = {AssetsFolder(), content.Folder()}, .headless = true, .picture = false};
	{
		// The inner block ends this world before the next one is made. The missing clip is not
		// among its errors, for only the check looks up what ClipPath names.
		World world(options);
		world.LoadScene("Application");
		for (int i = 0; i < 3; i++) world.Frame(0.02f);
		EXPECT_EQ(world.errors, faults);
	}
	World world(options);
	CheckContent(world);
	faults.push_back(content.Name("tables/SoundTemplate.txt") + ": row 'Bang': ClipPath: there is no 'Audio/None'");
	EXPECT_EQ(world.errors, faults);
}

TEST(FaultySettings, AreNamedByTheCheck) {
	for (const char* file : {"settings/TimeServers.json", "settings/FloatingTexts.json"}) {
		// Both files get the same text, with the type TimeServers and an odd key, and the check
		// must count exactly one fault for either.
		Content content{{file, R"({"type": "TimeServers", "elswhere": "somewhere"})"}};
		World world(content.Options());
		EXPECT_EQ(CheckContent(world), 1) << file;
	}
}
