namespace Rollendra.Game.Shell;

/// <summary>Measures the average frame rate of the last 100 frames. Uses real time, because game time stops during a pause.</summary>
public sealed class FPSCounter : Component
{
    private readonly float[] frames = new float[100];
    private double frameSum;
    private int framePosition;
    private int counted;

    public double FPS => frameSum > 0 ? counted / frameSum : 0;

    protected override void Update()
    {
        frameSum += (double)Clock.RealDelta - frames[framePosition];
        frames[framePosition] = Clock.RealDelta;
        framePosition = (framePosition + 1) % frames.Length;
        counted = Math.Min(counted + 1, frames.Length);
    }
}
