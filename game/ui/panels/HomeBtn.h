#pragma once

/// Asks first. Then the side mode or chapter stage that is played is given up, unless it is decided, and the player goes home.
void AskToGiveUp();
