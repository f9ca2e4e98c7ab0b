namespace Rollendra.Game.Core;

/// <summary>Compares byte arrays by their content, so that they can be used as dictionary keys.</summary>
public class ByteArrayComparer : EqualityComparer<byte[]>
{
    public override bool Equals(byte[]? first, byte[]? second) =>
        ReferenceEquals(first, second) || (first != null && second != null && first.AsSpan().SequenceEqual(second));

    public override int GetHashCode(byte[] obj)
    {
        ArgumentNullException.ThrowIfNull(obj);
        var hash = new HashCode();
        hash.AddBytes(obj);
        return hash.ToHashCode();
    }
}
