# Sums up what tests/play/tools/autopilot.cpp prints.
function per(sum, count) { return count ? sum / count : 0 }

$1 != "run" { split($2, name, "_"); zone = name[1]; kind = name[2] ~ /^P/ ? "Room" : name[2] }
$1 == "room" {
	if (!visits[zone]++) order[++zones] = zone
	count[zone, kind]++; seconds[zone, kind] += $3; damage[zone, kind] += $5
	fought[zone] += $3; bodies[zone] += $4; shops[zone] += $7; bought[zone] += $8; rich[zone] += $12
	frames[zone] += $9; enemies[zone] += $10; lonely[zone] += $11
	won++
}
$1 == "seen" && (seen[zone, $3] += $4) > most[zone] { most[zone] = seen[zone, $3]; commonest[zone] = $3 }
$1 == "run" { runs++; runSeconds += $2; firstDeaths[$3]++; inControl += $4; slow += $5; if ($6 > slowest) slowest = $6 }

END {
	print "            --- seconds ---  --- damage ----  swallows  ---------- on the screen ----------  ----- shops ------"
	print "zone        room elite boss  room elite boss  a minute  enemies  0 or 1  commonest           seen  bought  rich"
	for (i = 1; i <= zones; i++) {
		z = order[i]
		printf "%-11s %4.0f %5.0f %4.0f ", z, per(seconds[z, "Room"], count[z, "Room"]),
			per(seconds[z, "Elite"], count[z, "Elite"]), per(seconds[z, "Boss"], count[z, "Boss"])
		printf " %4.0f %5.0f %4.0f ", per(damage[z, "Room"], count[z, "Room"]),
			per(damage[z, "Elite"], count[z, "Elite"]), per(damage[z, "Boss"], count[z, "Boss"])
		printf " %8.1f %8.1f %6.0f%% %4.0f%% %-15s %3d %7.1f %5d\n", 60 * per(bodies[z], fought[z]), per(enemies[z], frames[z]),
			100 * per(lonely[z], frames[z]), 100 * per(most[z], enemies[z]), commonest[z], shops[z], per(bought[z], shops[z]), rich[z]
	}
	print "Shops: the items bought in each, and in how many the gold on entering would have bought everything (rich)."
	printf "%d runs of %.0f minutes, %d rooms won. First deaths in the run's zones 1 to 5:", runs, per(runSeconds, runs) / 60, won
	for (i = 1; i <= 5; i++) printf " %d", firstDeaths[i]
	printf "; none: %d\n", firstDeaths[0]
	printf "Of %d frames in play %d took over 2 ms; the slowest took %.1f ms.\n", inControl, slow, slowest
}
