using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

public enum ParticleShape
{
    /// <summary>A soft puff.</summary>
    Dust,

    /// <summary>A short bright line in the direction of movement.</summary>
    Spark,

    /// <summary>A soft light.</summary>
    Light,

    /// <summary>A disc with a sharp edge.</summary>
    Speck,

    /// <summary>A rotating square. If the first material has a texture, the square shows it.</summary>
    Flake,
}

/// <summary>The shape of the volume in which particles start, in local space.</summary>
public enum EmissionShape { Point, Sphere, Ring, Box }

/// <summary>A single particle in world space.</summary>
public struct Particle
{
    public Vector3 Position;
    public Vector3 Velocity;
    public float Age;
    public float Lifetime;
    public float Size;

    /// <summary>The initial rotation on the screen, in radians.</summary>
    public float Angle;
}

/// <summary>Emits particles such as dust, sparks, snow or confetti.</summary>
public sealed class ParticleSystem : EffectRenderer
{
    public ParticleShape Shape;
    public EmissionShape StartShape;

    /// <summary>Half the size of the sphere, ring or box in which particles start.</summary>
    public Vector3 StartExtents = Vector3.One;

    /// <summary>New particles per second while <see cref="Emission"/> is on.</summary>
    public float Rate = 10;
    public float Lifetime = 1;
    public float Speed = 1;

    /// <summary>
    /// The initial direction of movement in local space. It has no effect for <see cref="EmissionShape.Ring"/>, whose particles move
    /// outwards.
    /// </summary>
    public Vector3 Direction = Vector3.Forward;

    /// <summary>The maximum random deviation of lifetime, speed and size, as a fraction of their values.</summary>
    public float RandomVariation = 0.3f;

    /// <summary>The randomness of the direction: from 0 (all particles move in the same direction) to 1 (completely random).</summary>
    public float Spread = 0.2f;

    /// <summary>A particle's radius at the start of its lifetime. It changes evenly to <see cref="EndSize"/>.</summary>
    public float StartSize = 0.2f;
    public float EndSize = 0.4f;
    public Color StartColor = Color.White;
    public Color EndColor = Color.White.WithAlpha(0);

    /// <summary>The downward acceleration in units per second squared.</summary>
    public float FallAcceleration;

    /// <summary>The fraction of their speed that particles lose in a second.</summary>
    public float Drag;

    /// <summary>The brightness of the glow, as a fraction of the particle's colour.</summary>
    public float Glow;
    public int MaxParticles = 1000;

    /// <summary>Particles closer to the camera than this fade out. Otherwise, a snowflake near the camera could hide the track.</summary>
    public float FadeDistance;

    /// <summary>Whether to destroy the object when <see cref="Emission"/> is off and the last particle is gone.</summary>
    public bool DestroyWhenDone;

    /// <summary>Whether to emit new particles. Existing ones aren't affected.</summary>
    public bool Emission = true;

    /// <summary>In radians per second.</summary>
    private const float FlakeRotation = 3;

    /// <summary>As a fraction of the spark's radius.</summary>
    private const float SparkWidth = 0.22f;

    private static readonly Random random = new(1);
    private Particle[] particles = [];
    private int count;

    /// <summary>The number of particles to emit. The fraction that is left after an update is kept for the next one.</summary>
    private float due;

    /// <summary>Called before a system increases its capacity to the given number of particles. Returns whether it may.</summary>
    public static Func<ParticleSystem, int, bool>? MayGrow { get; set; }

    /// <summary>The live particles, which may be modified.</summary>
    public Span<Particle> Particles => particles.AsSpan(0, count);

    public void Play() => Emission = true;

    public void Stop() => Emission = false;

    public void Clear() => count = 0;

    /// <summary>Emits a number of particles at once, even if <see cref="Emission"/> is off.</summary>
    public void Emit(int number)
    {
        number = Math.Min(number, MaxParticles - count);
        if (number <= 0) return;
        if (particles.Length < count + number) Grow(count + number);

        // There may still be too little room, if MayGrow returned false.
        number = Math.Min(number, particles.Length - count);

        // If the particles start on a ring, they are distributed evenly. The first position is random, because particles that are emitted
        // one by one would otherwise all start at the same point.
        var firstPosition = RandomBetween(0, 1);
        for (var i = 0; i < number; i++)
        {
            particles[count] = MakeParticle(firstPosition + i / (float)number);
            count++;
        }
    }

    /// <summary>Increases the capacity, if <see cref="MayGrow"/> allows it. At least doubles it, so that this rarely happens.</summary>
    private void Grow(int needed)
    {
        var capacity = Math.Min(Math.Max(needed, particles.Length * 2), MaxParticles);
        var mayGrow = MayGrow == null || MayGrow(this, capacity);
        if (mayGrow) Array.Resize(ref particles, capacity);
    }

    /// <param name="ringPosition">The start on a ring, as a fraction of the full circle. Other shapes ignore it.</param>
    private Particle MakeParticle(float ringPosition)
    {
        var (start, outward) = ChooseStart(ringPosition);
        var mainDirection = StartShape == EmissionShape.Ring ? outward : Direction;

        // If Spread is 1 or more, only the random direction is left.
        var direction = (mainDirection * (1 - MathF.Min(Spread, 1)) + RandomDirection() * Spread).Normalized;
        var lifetime = Lifetime * RandomFactor();
        return new Particle
        {
            Position = Transform.TransformPoint(start),
            Velocity = Transform.TransformDirection(direction) * (Speed * RandomFactor()),
            Lifetime = MathF.Max(lifetime, 0.01f),
            Size = RandomFactor(),
            Angle = RandomBetween(0, MathF.Tau),
        };
    }

    /// <summary>Returns the start position of a particle and the direction away from the centre, both in local space.</summary>
    private (Vector3 Start, Vector3 Outward) ChooseStart(float ringPosition)
    {
        switch (StartShape)
        {
            case EmissionShape.Sphere:
                // The cube root distributes the points evenly. Otherwise, there would be more of them near the centre.
                var direction = RandomDirection();
                return (Vector3.Scale(direction * MathF.Cbrt(RandomBetween(0, 1)), StartExtents), direction);
            case EmissionShape.Ring:
                // A random offset of up to a tenth of the circle makes the spacing irregular. Particles also move slightly upwards.
                var (sine, cosine) = MathF.SinCos(MathF.Tau * (ringPosition + RandomBetween(0, 0.1f)));
                return (new Vector3(cosine * StartExtents.x, 0, sine * StartExtents.z), new Vector3(cosine, 0.1f, sine));
            case EmissionShape.Box:
                var inBox = new Vector3(RandomBetween(-1, 1), RandomBetween(-1, 1), RandomBetween(-1, 1));
                return (Vector3.Scale(inBox, StartExtents), RandomDirection());
            default:
                return (Vector3.Zero, RandomDirection());
        }
    }

    private static Vector3 RandomDirection()
    {
        var height = RandomBetween(-1, 1);
        var (sine, cosine) = MathF.SinCos(RandomBetween(0, MathF.Tau));
        var radius = MathF.Sqrt(1 - height * height);
        return new Vector3(cosine * radius, height, sine * radius);
    }

    /// <summary>Returns a random factor around 1; see <see cref="RandomVariation"/>.</summary>
    private float RandomFactor() => 1 + RandomBetween(-RandomVariation, RandomVariation);

    private static float RandomBetween(float low, float high) => low + (high - low) * random.NextSingle();

    protected override void Update()
    {
        MoveParticles(Clock.Delta);
        if (Emission)
        {
            due += Rate * Clock.Delta;
            var number = (int)due;
            due -= number;
            Emit(number);
        }
        else if (DestroyWhenDone && count == 0)
        {
            DestroyLater(SceneObject);
        }
    }

    /// <summary>Moves all particles, and removes those at the end of their lifetime.</summary>
    private void MoveParticles(float deltaTime)
    {
        var speedFactor = MathF.Max(0, 1 - Drag * deltaTime);
        for (var i = 0; i < count; i++)
        {
            ref var particle = ref particles[i];
            particle.Age += deltaTime;
            if (particle.Age >= particle.Lifetime)
            {
                // The last particle replaces this one, so the same index comes next again.
                count--;
                particle = particles[count];
                i--;
                continue;
            }

            particle.Velocity = (particle.Velocity - new Vector3(0, FallAcceleration * deltaTime, 0)) * speedFactor;
            particle.Position += particle.Velocity * deltaTime;
        }
    }

    public override bool ShowsParticles => true;

    public override Bounds Bounds
    {
        get
        {
            var bounds = new Bounds(Transform.Position, Vector3.Zero);
            if (count == 0) return bounds;
            var (min, max) = (particles[0].Position, particles[0].Position);
            for (var i = 1; i < count; i++)
            {
                min = Vector3.Min(min, particles[i].Position);
                max = Vector3.Max(max, particles[i].Position);
            }

            var margin = Vector3.One * MathF.Max(StartSize, EndSize);
            return Bounds.FromMinMax(min - margin, max + margin);
        }
    }

    internal override void Write(EffectBatch batch)
    {
        for (var i = 0; i < count; i++)
        {
            ref var particle = ref particles[i];
            var age = particle.Age / particle.Lifetime;
            var color = Color.Lerp(StartColor, EndColor, age);

            // Particles start to fade at FadeDistance from the camera, and are invisible at half of it.
            if (FadeDistance > 0) color.a *= Math.Clamp(batch.DistanceOf(particle.Position) / FadeDistance * 2 - 1, 0, 1);
            var radius = (StartSize + (EndSize - StartSize) * age) * particle.Size;

            // Sparks are streaks in the direction of movement. All other shapes are squares that face the camera.
            if (Shape == ParticleShape.Spark)
            {
                var half = particle.Velocity.Normalized * radius;
                batch.AddStreak(particle.Position - half, particle.Position + half, radius * SparkWidth, color, EffectShape.Streak, Glow);
                continue;
            }

            var shape = Shape switch
            {
                ParticleShape.Dust => EffectShape.SoftDisc,
                ParticleShape.Light => EffectShape.Light,
                ParticleShape.Speck => EffectShape.Disc,
                _ => EffectShape.Flat,
            };
            var angle = Shape == ParticleShape.Flake ? particle.Angle + particle.Age * FlakeRotation : 0;
            batch.AddDisc(particle.Position, radius, angle, color, shape, Glow);
        }
    }
}
