namespace Rollendra.Engine.Scene;

/// <summary>For plain objects that copy themselves. The fields of all others are copied by <see cref="Copies"/>.</summary>
public interface ICopied
{
    object Copy();
}
