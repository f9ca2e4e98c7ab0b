namespace Rollendra.Engine.Scene;

/// <summary>
/// Implemented by plain objects that need their own way of copying. <see cref="Copies"/> copies the fields of all others.
/// </summary>
public interface ICopyable
{
    object Copy();
}
