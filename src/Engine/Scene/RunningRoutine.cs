namespace Rollendra.Engine.Scene;

/// <summary>A running routine or delayed callback. These objects are reused.</summary>
internal sealed class RunningRoutine
{
    public Component? Owner;
    public IEnumerator<Wait>? Steps;
    public Action? Action;
    public Wait Wait;
    public double Due;
    public long BeganInFrame;
    public bool Active;

    /// <summary>Incremented each time the object is reused, so that old handles don't stop the new routine.</summary>
    public int Use;
}
