#pragma once

/// Rounds a product up the way all damage and prices do: 10 % more than 10 is 11, not 12.
int CeilMul(double a, double b);
