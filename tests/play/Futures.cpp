/*
 * Forks the process, runs a function in the child and sends its floats back through a pipe. The
 * parent keeps an entry for each child that still runs and collects whichever pipe has something
 * to say, so answers may come in another order than the lives began. The callbacks all run in the
 * parent.
 */
#include "tests/play/Futures.h"

#include <poll.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>

static constexpr unsigned LongestLife = 3600; // s

void Futures::Live(const std::function<Answer()>& life, std::function<void(const Answer&)> tell) {
	while (copies_.size() >= atOnce_) FinishOne();
	int ends[2];
	if (pipe(ends)) return tell({});
	std::fflush(nullptr); // or each copy would print it again
	int process = fork();
	if (process < 0) return close(ends[0]), close(ends[1]), tell({});
	if (process == 0) {
		close(ends[0]);
		// A life that hangs is ended by SIGALRM. Its status isn't zero then, and the parent tells
		// an empty answer.
		alarm(LongestLife);
		Answer answer = life();
		auto size = ssize_t(answer.size() * sizeof(float));
		bool told = write(ends[1], answer.data(), size_t(size)) == size;
		std::fflush(nullptr);
		// Leaves without destructors or exit handlers, which are the parent's business. A short
		// write gives status 1.
		_exit(!told);
	}
	// While the parent held this end open, its reading would never come to an end.
	close(ends[1]);
	copies_.push_back({process, ends[0], std::move(tell)});
}

void Futures::FinishOne() {
	std::vector<pollfd> pipes;
	for (const Copy& copy : copies_) pipes.push_back({copy.pipe, POLLIN, 0});
	// A signal can interrupt poll; the callers loop and simply ask again.
	if (poll(pipes.data(), pipes.size(), -1) <= 0) return;
	for (size_t i = 0; i < pipes.size(); i++) {
		if (!pipes[i].revents) continue;
		// Taken out of the list before `tell` is called, as that may call Live and change the
		// list.
		Copy over = std::move(copies_[i]);
		copies_.erase(copies_.begin() + long(i));
		Answer answer;
		// Reads until the child's end closes, and only then waits for the child: one with more to
		// say than the pipe holds would otherwise wait for a reader forever.
		for (float value; read(over.pipe, &value, sizeof value) == sizeof value;) answer.push_back(value);
		close(over.pipe);
		int status = 0;
		waitpid(over.process, &status, 0);
		return over.tell(status == 0 ? answer : Answer());
	}
}

void Futures::Wait() {
	while (!copies_.empty()) FinishOne();
}

Futures::Answer Futures::Of(const std::function<Answer()>& life) {
	Answer answer;
	Futures one(1);
	one.Live(life, [&](const Answer& told) { answer = told; });
	one.Wait();
	return answer;
}
