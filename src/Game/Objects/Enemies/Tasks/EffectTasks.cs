using Rollendra.Engine.Graphics;
using Rollendra.Engine.Graphs;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

public sealed class EnableParticleEmission : ActionTask<ParticleSystem>
{
    public required Parameter<bool> enabled;

    protected override void OnExecute()
    {
        Agent.Emission = enabled.Value;
        EndAction();
    }
}

/// <summary>Emits a burst of particles, at once or after a delay.</summary>
public sealed class EmitParticles : ActionTask
{
    public required Variable<ParticleSystem> system;
    public Parameter<float> delay = 0;
    public required Parameter<int> count;

    protected override void OnExecute()
    {
        if (delay.Value == 0) Emit();
        else Owner.After(Wait.Seconds(delay.Value), Emit);
    }

    private void Emit() => system.Value.Emit(count.Value);
}

/// <summary>Makes a collider solid, or lets things pass through it.</summary>
public sealed class SetColliderTrigger : ActionTask<Collider>
{
    public required Parameter<bool> IsTrigger;

    protected override void OnExecute()
    {
        Agent.IsTrigger = IsTrigger.Value;
        EndAction();
    }
}

/// <summary>Makes a sign pop up over an enemy's head.</summary>
public sealed class ShowAlertSymbol : ActionTask
{
    private const float Height = 2;

    /// <summary>The template of the sign.</summary>
    public required Variable<string> worldTextPrefab;

    /// <summary>The camera that the sign faces. If null, the sign faces the main camera.</summary>
    public required Variable<Camera?> camera;
    public required Parameter<string> symbol;
    public required Parameter<Color> color;

    /// <summary>Shows a symbol above the agent, such as an exclamation mark.</summary>
    protected override void OnExecute()
    {
        var sign = TemplateRegistry.Create(worldTextPrefab.Value);
        sign.AddComponent<LookAtCamera>().Camera = camera.Value;
        var follow = sign.AddComponent<SyncTransform>();
        follow.syncPosition = true;
        follow.PositionOffset = Vector3.Up * Height;
        follow.Target = Transform;

        var text = sign.GetComponent<AboveEntityWorldText>()!;
        text.Text = symbol.Value;
        text.Color = color.Value;
        text.Show();
        EndAction();
    }
}
