#pragma once

class World;

/// For --check: whatever the code beside the content names in quotes is there. A text is taken for a path when it begins with
/// one of the content's folders; where the code adds to it, as in "Config/Stage/Stage" + number, some path has to begin so.
bool CheckPathsInCode(World& world);
