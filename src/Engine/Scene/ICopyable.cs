namespace Rollendra.Engine.Scene;

/// <summary>Implemented by plain objects that know how to copy themselves. <see cref="Copies"/> copies all others field by field.</summary>
public interface ICopyable
{
    object Copy();
}
