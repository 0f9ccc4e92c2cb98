/*
 * Estimates the cost of a fragment shader by compiling, optimising and disassembling it with
 * command line tools, then walking once through the text that comes out. Assemble turns each
 * instruction into words with fixed places, which CostOf and OperationsOf rely on. OperationsOf
 * carries a running cost from block to block along the branches, keeps the size of each result for
 * later operands, and remembers the answer for each source text.
 */
#include "tests/play/ShaderCost.h"

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <iostream>
#include <map>
#include <sstream>
#include <vector>

#include "engine/core/ScratchFolder.h"

namespace {
using Words = std::vector<std::string>;

/// The instructions of the optimised program, each as its result (or nothing), its name and the rest.
std::vector<Words> Assemble(std::string source) {
	constexpr std::string_view Version = "#version 300 es"; // the tools want locations from there on, and number them themselves
	if (source.starts_with(Version)) source.replace(0, Version.size(), "#version 310 es");
	ScratchFolder folder;
	std::string at = folder.path + "/shader";
	std::ofstream(at + ".frag") << source;
	// Joined by &&, so the first tool that fails ends the chain and the exit code tells of it.
	// Only the validator's standard output goes to the log.
	std::string command = "glslangValidator -G --aml --amb -o " + at + ".spv " + at + ".frag >" + at + ".log && spirv-opt -O " +
	    at + ".spv -o " + at + ".fast && spirv-dis " + at + ".fast -o " + at + ".txt";
	// Ends the whole process, so that a shader that doesn't compile can't pass for a cheap one.
	if (std::system(command.c_str()) != 0) {
		std::cerr << "a shader can't be assessed:\n" << std::ifstream(at + ".log").rdbuf() << source << "\n";
		std::exit(1);
	}
	std::vector<Words> code;
	std::ifstream text(at + ".txt");
	for (std::string line; std::getline(text, line);) {
		std::istringstream in(line);
		// The empty first word holds the place of the result for instructions that have none, so
		// that the name is at index 1 either way.
		Words words{""};
		for (std::string word; in >> word;) words.push_back(word);
		// "%5 = OpFAdd %float %3 %4" has become "", "%5", "=", "OpFAdd" and so on; without the
		// blank and the "=" it is "%5", "OpFAdd", "%float", "%3", "%4".
		if (words.size() > 2 && words[2] == "=") words.erase(words.begin()), words.erase(words.begin() + 1);
		if (words.size() > 1) code.push_back(words);
	}
	return code;
}

/// How many numbers a type such as %v3float has.
int SizeOf(const std::string& type) { return type.starts_with("%v") ? type[2] - '0' : 1; }

// Expects the words as Assemble leaves them: result, name, result type, then operands from index
// 3. In an OpExtInst, index 3 is the instruction set, 4 the function and 5 its first argument.
int CostOf(const Words& line, const std::map<std::string, int>& sizes) {
	static const std::map<std::string_view, int> Functions{{"FMix", 2}, {"SmoothStep", 7}, {"FClamp", 2}, {"Normalize", 3},
	    {"Length", 1}, {"Distance", 1}, {"Pow", 8}, {"Sqrt", 2}, {"InverseSqrt", 2}, {"Sin", 4}, {"Cos", 4}, {"Atan", 12},
	    {"Atan2", 16}, {"Exp", 4}, {"Log", 4}, {"Exp2", 2}, {"Log2", 2}, {"Reflect", 4}, {"Cross", 3}};
	constexpr int Look = 20; // at a texture
	constexpr std::string_view Free[] = {"OpLoad", "OpStore", "OpAccessChain", "OpCompositeExtract", "OpCompositeConstruct",
	    "OpCompositeInsert", "OpVectorShuffle", "OpPhi", "OpFNegate", "OpImage", "OpSampledImage", "OpLabel", "OpVariable",
	    "OpUndef", "OpCopyObject", "OpImageQuerySizeLod", "OpFunction"};
	const std::string& name = line[1];
	if (line[0].empty() || std::ranges::count(Free, name)) return 0;
	int size = SizeOf(line[2]);
	// An operand whose size wasn't recorded counts as one number.
	auto operand = [&](size_t i) { return sizes.contains(line[i]) ? sizes.at(line[i]) : 1; };
	if (name.starts_with("OpImageSample") || name == "OpImageFetch") return Look;
	// The result is a single number, so the work is measured by the operand: two %v3float cost 3.
	if (name == "OpDot") return operand(3);
	if (name == "OpMatrixTimesVector" || name == "OpVectorTimesMatrix") return size * 4;
	if (name != "OpExtInst") return size;
	const std::string& function = line[4];
	// These also return one number from a whole vector: the length of a %v3float costs 3 * 2 + 2 =
	// 8.
	if (function == "Length" || function == "Distance") return operand(5) * 2 + 2;
	auto found = Functions.find(function);
	// The table holds the cost for one number, so FMix on a %v3float costs 6. A function that
	// isn't listed costs 1 for each number.
	return size * (found == Functions.end() ? 1 : found->second);
}
} // namespace

int OperationsOf(const std::string& fragmentShader) {
	static std::map<std::string, int> known;
	// The reference `most` into this entry stays valid, because a std::map doesn't move its
	// elements.
	auto [entry, isNew] = known.try_emplace(fragmentShader, 0);
	if (!isNew) return entry->second;
	std::map<std::string, int> sizes, before; // of values; the longest way to each block
	int& most = entry->second;
	int cost = 0;
	for (const Words& line : Assemble(fragmentShader)) {
		const std::string& name = line[1];
		if (name == "OpLabel") {
			// The cost is 0 here after the previous block's end, so the block starts with its
			// dearest way in: of 10 and 14 it takes 14. A jump back to a block already passed
			// comes too late to count, so a loop's body is counted once.
			cost = std::max(cost, before[line[0]]);
		} else if (name.starts_with("OpBranch") || name == "OpSwitch") {
			for (const std::string& word : line)
				if (word.starts_with('%'))
					before[word] = std::max(before[word], cost); // the condition is no block, and does no harm
			cost = 0;
		} else if (name == "OpReturn" || name == "OpKill") {
			// Each end of the program is a candidate, and the dearest one is the answer.
			most = std::max(most, cost);
			cost = 0;
		} else if (!line[0].empty() && line.size() > 2) {
			// Constants are recorded too, although they cost nothing, since a dot product may ask
			// for their size.
			sizes[line[0]] = SizeOf(line[2]);
			if (name != "OpConstant" && !name.starts_with("OpType") && !name.starts_with("OpConstant") &&
			    name != "OpExtInstImport" && name != "OpString")
				cost += CostOf(line, sizes);
		}
	}
	return most;
}
