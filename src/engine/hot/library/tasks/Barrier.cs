namespace System.Threading {
  public class Barrier : IDisposable {
    sealed class Phase {
      public readonly Latch Over = new Latch();
      public int Arrived;
      public bool IsEnding;
      public Exception Error;
    }

    const string Failed = "The postPhaseAction failed with an exception.";

    readonly Action<Barrier> _postPhaseAction;
    Phase _phase = new Phase();

    public Barrier(int participantCount) : this(participantCount, null) {}

    public Barrier(int participantCount, Action<Barrier> postPhaseAction) {
      if (participantCount < 0) throw new ArgumentOutOfRangeException(nameof(participantCount));
      ParticipantCount = participantCount;
      _postPhaseAction = postPhaseAction;
    }

    public int ParticipantCount { get; private set; }
    public int ParticipantsRemaining => ParticipantCount - _phase.Arrived;
    public long CurrentPhaseNumber { get; private set; }

    public long AddParticipant() => AddParticipants(1);

    public long AddParticipants(int participantCount) {
      if (participantCount < 1) throw new ArgumentOutOfRangeException(nameof(participantCount));
      using (Exclusive.Begin()) ParticipantCount += participantCount;
      return CurrentPhaseNumber;
    }

    public void RemoveParticipant() => RemoveParticipants(1);

    public void RemoveParticipants(int participantCount) {
      if (participantCount < 1) throw new ArgumentOutOfRangeException(nameof(participantCount));
      Count(0, participantCount);
    }

    public void SignalAndWait() => SignalAndWait(Timeout.Infinite);
    public void SignalAndWait(CancellationToken cancellationToken) =>
        SignalAndWait(Timeout.Infinite, cancellationToken);
    public bool SignalAndWait(int millisecondsTimeout) => SignalAndWait(millisecondsTimeout, CancellationToken.None);
    public bool SignalAndWait(TimeSpan timeout) => SignalAndWait(Deadline.Milliseconds(timeout));
    public bool SignalAndWait(TimeSpan timeout, CancellationToken cancellationToken) =>
        SignalAndWait(Deadline.Milliseconds(timeout), cancellationToken);

    public bool SignalAndWait(int millisecondsTimeout, CancellationToken cancellationToken) {
      Phase phase = Count(1, 0);
      bool hasGivenUp;
      try {
        phase.Over.Wait(millisecondsTimeout, cancellationToken);
      } finally {
        using (Exclusive.Begin()) {
          if (hasGivenUp = !phase.IsEnding) phase.Arrived--;
        }
      }
      if (hasGivenUp) return false;
      phase.Over.Wait(Timeout.Infinite);
      return phase.Error == null ? true : throw new BarrierPostPhaseException(Failed, phase.Error);
    }

    public void Dispose() {}

    /// Ends the phase if nobody is missing then.
    Phase Count(int arriving, int leaving) {
      Phase phase;
      using (Exclusive.Begin()) {
        phase = _phase;
        if (arriving + leaving > ParticipantsRemaining)
          throw new InvalidOperationException("The barrier has fewer participants than are using it.");
        phase.Arrived += arriving;
        ParticipantCount -= leaving;
        if (ParticipantsRemaining > 0 || phase.Arrived == 0) return phase;
        phase.IsEnding = true;
      }
      try {
        _postPhaseAction?.Invoke(this);
      } catch (Exception error) {
        phase.Error = error;
      }
      CurrentPhaseNumber++;
      _phase = new Phase();
      phase.Over.Open();
      return phase;
    }
  }
}
