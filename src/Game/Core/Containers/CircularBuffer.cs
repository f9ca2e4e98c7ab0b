using System.Collections;

namespace Rollendra.Game.Core;

/// <summary>Keeps the last few values added, oldest first.</summary>
public class CircularBuffer<T> : IEnumerable<T>
{
    private readonly T[] data;

    /// <summary>Counts from minus the size up to 0, so it's negative until the buffer is full.</summary>
    private int head;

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

        // The next value replaces the oldest one, so the oldest is at nextInsert.
        for (var i = 0; i < data.Length; i++) yield return data[(nextInsert + i) % data.Length];
    }

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}
