// Walks over everything there is: whoever adds a class, a template or a scene has it tested here.
#include <cxxabi.h>
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "engine/app/App.h"
#include "engine/app/Check.h"
#include "engine/core/World.h"
#include "engine/render/Screen.h"
#include "tests/Names.h"
#include "tests/TempFolder.h"

namespace {
// Comparing the errors with an empty list, rather than asking whether they are empty, makes a
// failing test print the messages.
const std::vector<std::string> NoMessage;

// No window and a small picture. A test that needs a place for saves sets it on top of this.
World::Options TheGame() { return {.assets = {AssetsFolder()}, .headless = true, .screen = {320, 180}}; }

Json FieldsIn(const FieldList& fields, const void* object) {
	Json written;
	WriteFields(fields, object, written);
	return written;
}

/// All files of objects or of tuning, with what they say.
template <class Visit>
void EachJsonAsset(World& world, bool tuning, Visit&& visit) {
	for (const std::string& path : world.assets.List("")) {
		// The list holds paths without their ending, so anything that has no .json beside it gives
		// an empty name and is skipped.
		std::string file = world.assets.FileOf(path + ".json");
		if (file.empty() || path.starts_with("scenes/")) continue;
		// The last two arguments mean no exceptions and comments allowed. A broken file gives a
		// discarded value, which isn't an object and is passed over here.
		Json content = Json::parse(AssetFile{world, path, file}.Text(), nullptr, false, true);
		// A "type" at the top marks a record of tuning; without it the file describes an object.
		if (content.is_object() && content.contains("type") == tuning) visit(path, content);
	}
}

std::vector<std::string> SceneNames() {
	World world(TheGame());
	std::vector<std::string> names = world.assets.List("scenes/");
	// Cuts up to the first slash only, so "scenes/samples/range" stays "samples/range".
	for (std::string& name : names) name.erase(0, name.find('/') + 1);
	std::erase_if(names, [](auto& name) { return name.starts_with("Loading"); }); // they only lead to others
	return names;
}

/// The next registered class above this one, as the compiler knows it.
const TypeInfo* RealBase(const std::type_info& type) {
	// The C++ ABI describes a class with one plain base differently from one with several, so both
	// kinds are tried. A class without a base matches neither and ends the search.
	auto* one = dynamic_cast<const abi::__si_class_type_info*>(&type);
	auto* several = dynamic_cast<const abi::__vmi_class_type_info*>(&type); // interfaces follow the first
	const std::type_info* base = one ? one->__base_type : several ? several->__base_info[0].__base_type : nullptr;
	if (!base) return nullptr;
	// The demangled name is allocated with malloc, hence free as the deleter.
	std::unique_ptr<char, decltype(&free)> name(abi::__cxa_demangle(base->name(), nullptr, nullptr, nullptr), free);
	std::string_view last = name.get();
	// Keeps what follows the last colon. Without one, rfind gives npos, and npos + 1 is 0, so the
	// whole name remains.
	const TypeInfo* found = FindType(last.substr(last.rfind(':') + 1));
	// A base that isn't registered is stepped over and the search goes on above it.
	return found ? found : RealBase(*base);
}

class EachScene : public testing::TestWithParam<std::string> {};
} // namespace

TEST(Walks, EachAssetLoadsWithoutAMessage) {
	World world(TheGame());
	MakeEngineParts(world);
	CheckContent(world);
	EXPECT_EQ(world.errors, NoMessage);
}

TEST(Walks, EachComponentIsMadeCopiedAndEndedOnAnInactiveObject) {
	World world(TheGame());
	for (const TypeInfo* type : AllTypes()) {
		if (!type->make) continue;
		SCOPED_TRACE(type->name);
		EXPECT_EQ(FindType(type->name), type) << "two classes have this name";
		SceneObject* object = world.Create("Sleeper");
		// Switched off before the component is added, so that it is never on an active object.
		object->SetActive(false);
		Ref<Component> made = object->AddComponent(*type);
		EXPECT_EQ(&made->Type(), type) << "it lacks its own COMPONENT line";
		// typeid of a reference to a polymorphic object gives the real class, which can then be
		// held against what the class says of itself.
		const Component& real = *made;
		EXPECT_EQ(RealBase(typeid(real)), type->base) << "its COMPONENT line names another base";
		SceneObject* copy = world.Instantiate(*object);

		Json defaults = FieldsIn(type->fields(), made.Get());
		Loading in(type->name);
		// The values of the original are read into the copy and written out again. A field that is
		// written but not read back the same way shows up as a difference.
		ReadFields(type->fields(), copy->Components()[0], defaults, in);
		EXPECT_EQ(FieldsIn(type->fields(), copy->Components()[0]), defaults);

		world.Destroy(object);
		world.Destroy(copy);
		// Destroying takes effect in a frame. After it the reference has to be empty and no
		// component may be left.
		world.Frame(0.02f);
		EXPECT_FALSE(made);
	}
	EXPECT_EQ(world.errors, NoMessage);
	EXPECT_EQ(world.ComponentCount(), 0u);
}

TEST(Walks, EachTemplateIsCopiedAndEnded) {
	World world(TheGame());
	SceneObject* shelf = world.Create("Shelf");
	// The copies hang below an inactive parent, so they are made and ended without becoming
	// active.
	shelf->SetActive(false);
	int count = 0;
	EachJsonAsset(world, false, [&](const std::string& path, const Json&) {
		if (path.starts_with("settings/") || path.starts_with("tables/") || path.starts_with("models/")) return;
		// ASSERT leaves just this callback, so the walk goes on with the next template after a
		// failure.
		SceneObject* copy = world.Instantiate(path, {.parent = shelf});
		ASSERT_TRUE(copy) << path;
		world.Destroy(copy);
		count++;
	});
	world.Frame(0.02f);
	// Guards against a walk that passes because it found next to nothing.
	EXPECT_GT(count, 50);
	EXPECT_EQ(world.errors, NoMessage);
	EXPECT_EQ(world.ComponentCount(), 0u);
}

TEST(Walks, EachRecordOfTuningIsWrittenAndReadBackEqual) {
	World world(TheGame());
	int count = 0;
	EachJsonAsset(world, true, [&](const std::string& path, const Json&) {
		DataAsset* asset = world.assets.Load<DataAsset>(path);
		ASSERT_TRUE(asset) << path;
		// The cast to void* gives the start of the complete object, which is where the fields are
		// counted from; a pointer to a base may lie elsewhere.
		Json written = FieldsIn(asset->Fields(), dynamic_cast<void*>(asset));
		Loading in(path);
		// Goes through text, so that whatever a number loses in being written shows, too.
		ReadFields(asset->Fields(), dynamic_cast<void*>(asset), Json::parse(written.dump()), in);
		// The difference is a list of changes, empty when equal, so a failure names the fields
		// concerned instead of printing two whole records.
		EXPECT_EQ(Json::diff(written, FieldsIn(asset->Fields(), dynamic_cast<void*>(asset))), Json::array()) << path;
		count++;
	});
	EXPECT_GT(count, 50);
	EXPECT_EQ(world.errors, NoMessage);
}

TEST_P(EachScene, RunsAndIsDrawnWithoutAMessage) {
	// Declared before the world so that it is removed after it, when nothing writes there any
	// more.
	TempFolder saves;
	World::Options options = TheGame();
	options.dataDir = saves.path;
	World world(options);
	MakeEngineParts(world);
	world.LoadScene(GetParam());
	// 180 frames of a sixtieth make three seconds.
	for (int frame = 0; frame < 180; frame++) world.Frame(1 / 60.0f);
	world.Get<Screen>().Pixels();
	EXPECT_EQ(world.errors, NoMessage);
}
// The list of scenes is made when the tests are registered, before the first one runs.
INSTANTIATE_TEST_SUITE_P(Walks, EachScene, testing::ValuesIn(SceneNames()), AsTestName);
