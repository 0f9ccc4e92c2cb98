/*
 * Takes the kernel's boot id without closing line breaks, or an empty text.
 */
#include "engine/core/BootNumber.h"

#include "engine/core/File.h"

BootNumber::BootNumber() : text(TryReadFile("/proc/sys/kernel/random/boot_id").value_or("")) {
	while (text.ends_with('\n')) text.pop_back();
}
