using System.Runtime.Serialization;

namespace System.Threading {
  public class ThreadStateException : SystemException {
    public ThreadStateException() : base("Thread was in an invalid state for the operation being executed.") {}
    public ThreadStateException(string message) : base(message) {}
    public ThreadStateException(string message, Exception inner) : base(message, inner) {}
    protected ThreadStateException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class ThreadInterruptedException : SystemException {
    public ThreadInterruptedException() : base("Thread was interrupted from a waiting state.") {}
    public ThreadInterruptedException(string message) : base(message) {}
    public ThreadInterruptedException(string message, Exception inner) : base(message, inner) {}
    protected ThreadInterruptedException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class SynchronizationLockException : SystemException {
    public SynchronizationLockException()
        : base("Object synchronization method was called from an unsynchronized block of code.") {}
    public SynchronizationLockException(string message) : base(message) {}
    public SynchronizationLockException(string message, Exception inner) : base(message, inner) {}
    protected SynchronizationLockException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class SemaphoreFullException : SystemException {
    public SemaphoreFullException()
        : base("Adding the specified count to the semaphore would cause it to exceed its maximum count.") {}
    public SemaphoreFullException(string message) : base(message) {}
    public SemaphoreFullException(string message, Exception inner) : base(message, inner) {}
    protected SemaphoreFullException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class LockRecursionException : Exception {
    public LockRecursionException() : base("The lock is held by this thread already.") {}
    public LockRecursionException(string message) : base(message) {}
    public LockRecursionException(string message, Exception inner) : base(message, inner) {}
    protected LockRecursionException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }

  public class BarrierPostPhaseException : Exception {
    public BarrierPostPhaseException() : base("The postPhaseAction failed with an exception.") {}
    public BarrierPostPhaseException(string message) : base(message) {}
    public BarrierPostPhaseException(string message, Exception inner) : base(message, inner) {}
    protected BarrierPostPhaseException(SerializationInfo info, StreamingContext context) : base(info, context) {}
  }
}
