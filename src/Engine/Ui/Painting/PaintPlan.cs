using System.Runtime.InteropServices;
using SkiaSharp;

namespace Rollendra.Engine.Ui;

/// <summary>
/// Decides which parts of a canvas are painted in each frame, and which are cached as pictures because nothing in them has changed for a
/// while. Without a graphics card, this saves most of the work.
/// </summary>
internal sealed class PaintPlan : IDisposable
{
    /// <summary>
    /// In frames. Elements that have stopped changing are only cached at this interval, so that those which stop shortly after each other
    /// are cached together.
    /// </summary>
    private const int UpdateInterval = 10;

    /// <summary>In frames. How long a part must consist of the same elements before making its picture is worth the effort.</summary>
    private const int SettlingTime = 8;

    /// <summary>Parts with fewer steps aren't cached, because painting them is as fast as showing a picture.</summary>
    private const int MinSteps = 3;

    private readonly List<Part> parts = [];
    private readonly List<Part> previousParts = [];

    /// <summary>
    /// For each step, the number of changing steps before it. One more entry at the end holds the total. If two entries are equal, nothing
    /// changes between these steps.
    /// </summary>
    private readonly List<int> changingCounts = [];
    private long nextUpdate;

    /// <summary>Consecutive steps that are cached as one picture.</summary>
    public sealed class Part(int first, int end, int contentHash, long firstFrame)
    {
        public int First = first;
        public int End = end;
        public readonly int ContentHash = contentHash;
        public readonly long FirstFrame = firstFrame;
        public SKImage? Picture;

        /// <summary>What the picture covers, in pixels.</summary>
        public SKRectI Area;
    }

    public bool IsDue(long frame) => frame >= nextUpdate;

    /// <summary>Returns the part that begins at this step if it can be shown as a picture in this frame, otherwise null.</summary>
    public Part? FindCached(int step, long frame)
    {
        foreach (var part in parts)
            if (part.First == step) return frame - part.FirstFrame >= SettlingTime ? part : null;
        return null;
    }

    /// <summary>Finds the parts in which nothing changes. Parts that existed before keep their cached pictures.</summary>
    public void Update(List<PaintList.Step> steps, long frame)
    {
        // Round the frame down to a multiple of the interval.
        var intervalStart = frame / UpdateInterval * UpdateInterval;
        CountChanging(CollectionsMarshal.AsSpan(steps), intervalStart);
        var isAnyChanging = changingCounts[^1] > 0;
        nextUpdate = isAnyChanging ? intervalStart + UpdateInterval : long.MaxValue;
        previousParts.AddRange(parts);
        parts.Clear();
        Divide(steps, 0, steps.Count, frame);

        // Divide() has moved all parts that still exist from previousParts to parts. The others are no longer needed.
        foreach (var part in previousParts) part.Picture?.Dispose();
        previousParts.Clear();
    }

    /// <summary>Fills <see cref="changingCounts"/>.</summary>
    private void CountChanging(ReadOnlySpan<PaintList.Step> steps, long frame)
    {
        changingCounts.Clear();
        var count = 0;
        foreach (var step in steps)
        {
            changingCounts.Add(count);
            if (step.Item is IPainted painted && painted.Trace.IsChanging(frame)) count++;
        }

        changingCounts.Add(count);
    }

    /// <summary>
    /// Combines consecutive steps that don't change into parts. If something changes within a group, mask or sticker, its content is
    /// divided in the same way.
    /// </summary>
    private void Divide(List<PaintList.Step> steps, int first, int end, long frame)
    {
        var partStart = first;
        for (var i = first; i < end;)
        {
            // Only groups, masks and stickers have an end step. Continue after it.
            var isScope = steps[i].End > 0;
            var next = isScope ? steps[i].End + 1 : i + 1;
            var containsChanges = changingCounts[next] > changingCounts[i];
            if (containsChanges)
            {
                AddPart(steps, partStart, i, frame);
                if (isScope) Divide(steps, i + 1, steps[i].End, frame);
                partStart = next;
            }

            i = next;
        }

        AddPart(steps, partStart, end, frame);
    }

    /// <summary>Adds a part for these steps. Reuses the previous part with the same elements, if there is one, and its picture.</summary>
    private void AddPart(List<PaintList.Step> steps, int first, int end, long frame)
    {
        if (end - first < MinSteps) return;
        var hash = new HashCode();
        for (var i = first; i < end; i++) hash.Add(steps[i].Item);
        var contentHash = hash.ToHashCode();

        var previous = FindPrevious(contentHash, end - first);
        if (previous < 0)
        {
            parts.Add(new Part(first, end, contentHash, frame));
            return;
        }

        var part = previousParts[previous];
        previousParts.RemoveAt(previous);
        part.First = first;
        part.End = end;
        parts.Add(part);
    }

    /// <summary>Returns the index in <see cref="previousParts"/> of a part with the same content, or -1.</summary>
    private int FindPrevious(int contentHash, int length)
    {
        for (var i = 0; i < previousParts.Count; i++)
        {
            var part = previousParts[i];
            if (part.ContentHash == contentHash && part.End - part.First == length) return i;
        }

        return -1;
    }

    public void Dispose()
    {
        foreach (var part in parts) part.Picture?.Dispose();
        parts.Clear();
    }
}
