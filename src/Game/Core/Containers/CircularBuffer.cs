using System.Collections;

namespace Rollendra.Game.Core;

/// <summary>Buffer of fixed size that keeps the most recent values. Enumerates them from the oldest to the newest.</summary>
public class CircularBuffer<T> : IEnumerable<T>
{
    private readonly T[] data;

    /// <summary>Number of free slots as a negative number. 0 means that the buffer is full.</summary>
    private int head;

    /// <summary>Index of the slot for the next value. In a full buffer, that slot holds the oldest value.</summary>
    private int nextInsert;

    public CircularBuffer(int size)
    {
        if (size < 1) throw new ArgumentOutOfRangeException(nameof(size));
        data = new T[size];
        head = -size;
    }

    public void Add(T t)
    {
        data[nextInsert] = t;
        nextInsert = (nextInsert + 1) % data.Length;
        if (head < 0) head++;
    }

    public IEnumerator<T> GetEnumerator()
    {
        var isFull = head == 0;
        if (!isFull)
        {
            for (var i = 0; i < nextInsert; i++) yield return data[i];
            yield break;
        }

        for (var i = 0; i < data.Length; i++) yield return data[(nextInsert + i) % data.Length];
    }

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}
