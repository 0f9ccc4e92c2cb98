/*
 * Points the error descriptor at /dev/null and later puts back its duplicate; without a duplicate
 * it changes nothing.
 */
#include "engine/core/Silence.h"

#include <fcntl.h>
#include <unistd.h>

Silence::Silence() : errors_(dup(STDERR_FILENO)) {
	int nowhere = open("/dev/null", O_WRONLY);
	if (errors_ >= 0 && nowhere >= 0) dup2(nowhere, STDERR_FILENO);
	if (nowhere >= 0) close(nowhere);
}
Silence::~Silence() {
	if (errors_ < 0) return;
	dup2(errors_, STDERR_FILENO);
	close(errors_);
}
