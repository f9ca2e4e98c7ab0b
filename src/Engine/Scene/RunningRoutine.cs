namespace Rollendra.Engine.Scene;

/// <summary>A waiting routine or delayed call. Objects of finished ones are used again.</summary>
internal sealed class RunningRoutine
{
    public Component? Owner;
    public IEnumerator<Wait>? Steps;
    public Action? Action;
    public Wait Wait;
    public double Due;
    public long BeganInFrame;
    public bool Active;

    /// <summary>Counts how often this object was used, so that a handle of an earlier routine doesn't stop a later one.</summary>
    public int Use;
}
