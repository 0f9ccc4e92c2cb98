#pragma once

/// An amount and a share more of it. What is less than a whole one comes by chance: 10 % on 3 make it 4 three times in ten.
int WithBonus(double amount, float share);
