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

/// <summary>Turns a collider into a trigger, which isn't solid, or back.</summary>
public sealed class SetColliderTrigger : ActionTask<Collider>
{
    public required Parameter<bool> IsTrigger;

    protected override void OnExecute()
    {
        Agent.IsTrigger = IsTrigger.Value;
        EndAction();
    }
}

/// <summary>Shows a symbol, such as an exclamation mark, above the agent.</summary>
public sealed class ShowAlertSymbol : ActionTask
{
    private const float Height = 2;

    public required Variable<string> worldTextPrefab;

    /// <summary>The camera that the symbol faces, or null for the main camera.</summary>
    public required Variable<Camera?> camera;
    public required Parameter<string> symbol;
    public required Parameter<Color> color;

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
