using System.Buffers.Binary;
using System.Text;
using System.Text.RegularExpressions;
using Rollendra.Game.Data;

namespace Rollendra.Game.Race;

/// <summary>Reads and writes replay files: a JSON header, a zero byte, and the snapshots as little-endian floats.</summary>
public static partial class ReplaySeriliazer
{
    public const int FloatSize = 4;
    public const int VecSize = 3 * FloatSize;
    public const int StateSize = 2 * VecSize;

    /// <summary>Size limit, because replays may come from untrusted sources. Sufficient for almost two hours with four players.</summary>
    public const int MaxPayloadBytes = 32 * 1024 * 1024;
    public const int MaxHeaderBytes = 64 * 1024;

    /// <summary>Maximum absolute value of a coordinate or time. Larger values could cause errors in the camera calculations.</summary>
    private const float MaxNumber = 1e7f;

    [GeneratedRegex(@"([pP]\d)(?:\[([a-zA-Z0-9]*)\]?)?")]
    private static partial Regex entityIdRegex { get; }

    /// <summary>Returns the maximum number of snapshots in a file with the given number of balls.</summary>
    public static int MaxSnapshots(int entitiesCount) => MaxPayloadBytes / SnapshotSize(entitiesCount);

    public static byte[] Write(ReplayFile replay)
    {
        if (replay.Snapshots.Count == 0) throw new ArgumentException("A replay without samples can't be written.");
        var header = Encoding.UTF8.GetBytes(Utils.ToJson(replay, LevelManager.JsonSettings)!);

        // The byte between the header and the snapshots stays 0.
        var payloadStart = header.Length + 1;
        var payloadSize = replay.Snapshots.Count * SnapshotSize(replay.Snapshots[0].States.Count);
        var bytes = new byte[payloadStart + payloadSize];
        header.CopyTo(bytes, 0);
        WritePayload(bytes, payloadStart, replay.Snapshots);
        return bytes;
    }

    /// <summary>Reads a replay file. Throws if it is invalid. Ignores an incomplete snapshot at the end.</summary>
    public static ReplayFile Read(byte[] bytes)
    {
        var headerLength = Array.IndexOf(bytes, (byte)0);
        if (headerLength is < 0 or > MaxHeaderBytes) throw new InvalidDataException("The replay has no header.");
        var replay = Utils.FromJson<ReplayFile>(Encoding.UTF8.GetString(bytes, 0, headerLength), LevelManager.JsonSettings);
        if (replay?.EntityIds is not { Length: > 0 } ids) throw new InvalidDataException("The replay has no balls.");
        replay.Snapshots = ReadSnapshots(bytes.AsSpan(headerLength + 1), ids.Length);

        // Replays from early versions contain only one ball, with the ID "ghost".
        replay.EntityIds = Array.ConvertAll(ids, id => id == "ghost" ? "p1" : id);
        return replay;
    }

    /// <summary>Splits the ID of a ball, such as "p1[Bob]", into slot and name. Returns null for both if the ID is invalid.</summary>
    public static (string? Slot, string? Name) DecodeEntityId(string? id)
    {
        var matches = entityIdRegex.Matches(id ?? "");
        if (matches.Count != 1) return (null, null);
        var slot = matches[0].Groups[1].Value;
        var name = matches[0].Groups[2].Value;
        return (slot, name == "" ? null : name);
    }

    /// <summary>Merges replays into one that contains all their balls. The balls of shorter replays stay at their last position.</summary>
    public static ReplayFile Merge(IEnumerable<ReplayFile>? replayFiles)
    {
        var files = replayFiles?.ToList();
        if (files is null or []) throw new ArgumentException("Replay files null or empty.");
        var ids = MergeIds(files);
        var snapshotCount = files.Max(file => file.Snapshots.Count);
        if (snapshotCount > MaxSnapshots(ids.Length)) throw new ArgumentException("The replays are too large to be merged.");
        return new ReplayFile
        {
            Author = string.Join(", ", files.Select(file => file.Author)),
            Version = files[0].Version,
            WorkshopId = files[0].WorkshopId,
            Campaign = files[0].Campaign,
            Level = files[0].Level,
            EntityIds = ids,
            Snapshots = [.. Enumerable.Range(0, snapshotCount).Select(index => MergeSnapshots(files, index))],
        };
    }

    private static Snapshot MergeSnapshots(List<ReplayFile> files, int index)
    {
        var averageTime = files.Where(file => index < file.Snapshots.Count).Average(file => file.Snapshots[index].Time);
        var states = files.SelectMany(file => file.Snapshots[Math.Min(index, file.Snapshots.Count - 1)].States);
        return new Snapshot(averageTime, states.ToArray());
    }

    /// <summary>Renumbers the balls of all files. Those without a name are named after the author. Invalid IDs become null.</summary>
    private static string?[] MergeIds(List<ReplayFile> files)
    {
        var ids = new List<string?>();
        var number = 0;
        foreach (var file in files)
        {
            var hasAuthor = !string.IsNullOrEmpty(file.Author) && !file.Author.Equals("n/a", StringComparison.InvariantCultureIgnoreCase);
            foreach (var id in file.EntityIds)
            {
                var (slot, name) = DecodeEntityId(id);
                if (slot == null)
                {
                    ids.Add(null);
                    continue;
                }

                number++;
                if (hasAuthor) name ??= file.Author;
                ids.Add(name == null ? $"p{number}" : $"p{number}[{name}]");
            }
        }

        return [.. ids];
    }

    /// <summary>Size of a snapshot in bytes. It consists of the time and the states of all balls.</summary>
    private static int SnapshotSize(int entitiesCount) => FloatSize + entitiesCount * StateSize;

    /// <summary>Offset of a ball's state within a snapshot, in bytes.</summary>
    private static int StateOffset(int ball) => FloatSize + ball * StateSize;

    private static void WritePayload(byte[] payload, int offset, List<Snapshot> snapshots)
    {
        foreach (var snapshot in snapshots)
        {
            WriteSnapshot(payload.AsSpan(offset), snapshot);
            offset += SnapshotSize(snapshot.States.Count);
        }
    }

    private static void WriteSnapshot(Span<byte> bytes, Snapshot snapshot)
    {
        BinaryPrimitives.WriteSingleLittleEndian(bytes, snapshot.Time);
        for (var ball = 0; ball < snapshot.States.Count; ball++) WriteState(bytes[StateOffset(ball)..], snapshot.States[ball]);
    }

    private static void WriteState(Span<byte> bytes, State state)
    {
        WriteVector(bytes, state.position);
        WriteVector(bytes[VecSize..], state.rotation);
    }

    private static void WriteVector(Span<byte> bytes, Vector3 vector)
    {
        for (var axis = 0; axis < 3; axis++) BinaryPrimitives.WriteSingleLittleEndian(bytes[(axis * FloatSize)..], vector[axis]);
    }

    /// <summary>Reads all snapshots. Their states share one array, which needs less memory than many small ones.</summary>
    private static List<Snapshot> ReadSnapshots(ReadOnlySpan<byte> payload, int entitiesCount)
    {
        var snapshotSize = SnapshotSize(entitiesCount);
        var count = payload.Length / snapshotSize;
        var allStates = new State[count * entitiesCount];
        var snapshots = new List<Snapshot>(count);
        for (var i = 0; i < count; i++)
        {
            var bytes = payload[(i * snapshotSize)..];
            var states = new ArraySegment<State>(allStates, i * entitiesCount, entitiesCount);
            for (var ball = 0; ball < entitiesCount; ball++) states[ball] = ReadState(bytes[StateOffset(ball)..]);
            snapshots.Add(new Snapshot(ReadFloat(bytes), states));
        }

        return snapshots;
    }

    private static State ReadState(ReadOnlySpan<byte> bytes) => new(ReadVector(bytes), ReadVector(bytes[VecSize..]));

    private static Vector3 ReadVector(ReadOnlySpan<byte> bytes) =>
        new(ReadFloat(bytes), ReadFloat(bytes[FloatSize..]), ReadFloat(bytes[(2 * FloatSize)..]));

    private static float ReadFloat(ReadOnlySpan<byte> bytes)
    {
        var value = BinaryPrimitives.ReadSingleLittleEndian(bytes);
        return MathF.Abs(value) <= MaxNumber ? value : throw new InvalidDataException($"No race has a sample of [{value}].");
    }
}
