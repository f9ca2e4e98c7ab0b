namespace Rollendra.Engine.App;

/// <summary>The game's two times: game time, which can be slowed and stopped, and real time.</summary>
public static class Clock
{
    /// <summary>The length of a physics step in game time.</summary>
    public const float StepLength = 0.02f;

    /// <summary>Game time; inside a physics step the time of that step.</summary>
    public static double Time { get; private set; }

    /// <summary>Game time since the last frame, or the length of a step inside a physics step; 0 while paused.</summary>
    public static float Delta { get; private set; }

    public static double RealTime { get; private set; }

    public static float RealDelta { get; private set; }

    /// <summary>How fast game time runs: 1 as real time, 0 stands still.</summary>
    public static float Scale { get; set; } = 1;

    /// <summary>
    /// A second factor for the speed, used by the replay viewer. A pause changes and restores only <see cref="Scale"/>, so the viewer's
    /// speed stays as it is.
    /// </summary>
    public static float Pace { get; set; } = 1;

    /// <summary>
    /// While this is true, game time stands still whatever its speed, because the level isn't ready yet. Only a <see cref="TimeSkip"/>
    /// still moves it.
    /// </summary>
    public static bool IsHeld
    {
        get;
        set
        {
            field = value;
            if (!value) return;

            // IsHeld is set while a scene wakes. This frame's physics steps are still to come, so the frame's time is taken back.
            frameTime -= Delta;
            Time = frameTime;
            Delta = 0;
        }
    }

    public static long Frame { get; private set; }

    public static bool InPhysicsStep { get; private set; }

    /// <summary>
    /// How many physics steps a long frame has had after its first one. Code that steers a body once per frame has to steer it again in
    /// each of them.
    /// </summary>
    public static int FurtherSteps { get; private set; }

    /// <summary>How far the frame lies between the last physics step and the next one, for drawing in between.</summary>
    public static float Blend { get; private set; }

    private static bool isSkipped;
    private static double frameTime;
    private static double stepTime;

    private static float FrameDelta
    {
        get
        {
            if (isSkipped) return StepLength;
            return IsHeld ? 0 : RealDelta * Scale * Pace;
        }
    }

    /// <summary>Moves the clocks on to the next frame.</summary>
    /// <param name="skipped">For a <see cref="TimeSkip"/>: the frame lasts one physics step, whatever the real time.</param>
    internal static void BeginFrame(float realDelta, bool skipped = false)
    {
        isSkipped = skipped;
        FurtherSteps = 0;
        Frame++;
        RealDelta = realDelta;
        RealTime += realDelta;
        Delta = FrameDelta;
        frameTime += Delta;
        Time = frameTime;
    }

    internal static void BeginStep()
    {
        // Still true from the frame's last step, if there was one.
        if (InPhysicsStep) FurtherSteps++;
        InPhysicsStep = true;
        stepTime += StepLength;
        Time = stepTime;
        Delta = StepLength;
    }

    internal static void EndSteps(float blend)
    {
        InPhysicsStep = false;
        Blend = blend;
        Time = frameTime;
        Delta = FrameDelta;
    }

    internal static void Reset()
    {
        Time = 0;
        RealTime = 0;
        frameTime = 0;
        stepTime = 0;
        Delta = 0;
        RealDelta = 0;
        Blend = 0;
        Scale = 1;
        Pace = 1;
        IsHeld = false;
        Frame = 0;
        InPhysicsStep = false;
    }
}
